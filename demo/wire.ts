/**
 * For each request of an api module a call that sends it as the app does. A request that is forgotten here
 * fails the type check; `wire.test.ts` sends them all to the stand-in servers, which are strict.
 */
export type Wires<Module> = {
  [
    Name in keyof Module as Module[Name] extends Requests ? Name : never
  ]: Module[Name] extends Request ? () => Promise<unknown> : Wires<Module[Name]>
}

type Request = (...given: never[]) => Promise<unknown>
type Requests = Request | Record<string, Request>

/** A customer of the signed-in reader. */
export const clientId = '0102003001'

export const photo = { file: new Blob(['a meter']), filename: `20270105/1001-${clientId}-1.jpg` }
