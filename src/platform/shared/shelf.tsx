import type { ReactNode } from 'react'
import './shelf.css'

/** Templates and skill packs lie on one, each as a card. */
export const Shelf = ({ children }: { children: ReactNode }) => <div className="kv-shelf">{children}</div>
