import { mount } from '../mount'

/** The workflow engine: bills on their way from desk to desk. */
export const workflowServer = () =>
  mount(import.meta.glob(['./*.ts', '!./*.{test,wire}.ts'], { eager: true, import: 'default' }))
