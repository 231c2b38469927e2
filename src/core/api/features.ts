export interface FeaturesAnswer {
  role: string
  flags: Record<string, boolean>
  platformProvisioning: boolean
}
