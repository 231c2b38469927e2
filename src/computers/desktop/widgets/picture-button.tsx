import type { MouseEvent } from 'react'
import { Button, type ButtonProps } from '@/ui/button'

/** So that typing goes on to the remote computer, and a phone's keyboard stays open. */
export const keepKeyboard = (event: MouseEvent) => event.preventDefault()

/** A button that acts on the picture. */
export const PictureButton = (button: ButtonProps) => <Button size="small" onMouseDown={keepKeyboard} {...button} />
