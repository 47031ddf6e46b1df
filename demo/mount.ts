import { Router } from 'express'

/** A server is a folder: every module in it that exports a router as its default brings one subject. */
export function mount(subjects: Record<string, Router | undefined>): Router {
  const server = Router()
  for (const subject of Object.values(subjects)) if (subject) server.use(subject)
  return server
}
