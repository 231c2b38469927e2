import type { App } from '../app'
import { Hook } from '../hooks'
import type { EmployeeRecord } from './records'

export interface TemplateTerms {
  name: string
  sessionPolicy?: unknown
}

/** Filled by the feature that keeps the templates. */
export const describesTemplate = new Hook<
  (app: App, blueprint: { id: string; version: number }) => TemplateTerms | undefined
>()

export const templateOf = (app: App, { blueprint }: EmployeeRecord) =>
  blueprint ? describesTemplate.run(app, blueprint).find(Boolean) : undefined
