import { mount } from '../mount'

/** Services beside the three servers, each at an address of its own. */
export const outsideServices = () =>
  mount(import.meta.glob(['./*.ts', '!./*.{test,wire}.ts'], { eager: true, import: 'default' }))
