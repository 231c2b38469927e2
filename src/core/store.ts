/** The one store facility: data and named operations side by side, read by screens through a selector. */
export { create as createStore } from 'zustand'
