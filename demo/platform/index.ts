import { mount } from '../mount'
import { outsideApps } from '../outside'

/** The unified platform behind its gateway: who is who, menus, messages and settings. */
export const platformServer = () =>
  mount(
    import.meta.glob(['./*.ts', '!./*.{test,wire}.ts'], { eager: true, import: 'default' }),
  ).use(outsideApps())
