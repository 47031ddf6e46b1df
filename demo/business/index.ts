import { mount } from '../mount'

/** The business server: customers, readings, photos, attendance. */
export const businessServer = () =>
  mount(import.meta.glob(['./*.ts', '!./*.{test,wire}.ts'], { eager: true, import: 'default' }))
