import type { Fault, World } from './world'

/** The fault that was ordered for the next request to this path, if it is of the wanted kind. */
export function nextFault(
  world: World,
  path: string,
  wanted: (fault: Fault) => boolean,
): Fault | undefined {
  const entry = world.faults.find(
    ({ endpoint, replies }) => replies.length && endsIn(path, endpoint) && wanted(replies[0]),
  )
  return entry?.replies.shift()
}

export function endsIn(path: string, endpoint: string): boolean {
  return path === endpoint || path.endsWith(`/${endpoint}`)
}

/** What an ordered refusal leaves of a request: its other records, if it was a packet of several. */
export interface PartlyRefused {
  fault: Fault
  left?: { body: unknown; refused: unknown[] }
}

export function refuseNamed(world: World, path: string, body: unknown): PartlyRefused | undefined {
  const names = (part: unknown, { refuse = [] }: Fault) =>
    refuse.filter((name) => JSON.stringify(part).includes(name))
  const fault = nextFault(world, path, (one) => names(body, one).length > 0)
  if (!fault) return undefined
  const [member, records] = recordsOf(body)
  if (!records) return { fault }
  const others = records.filter((record) => !names(record, fault).length)
  return {
    fault,
    left: {
      body: member ? { ...(body as object), [member]: others } : others,
      refused: names(records, fault).map((name) => (fault.hh ? { hh: name } : name)),
    },
  }
}

/** The records of a packet: the body itself, or its one member that is a list. */
function recordsOf(body: unknown): [member?: string, records?: unknown[]] {
  if (Array.isArray(body)) return [undefined, body]
  return Object.entries(body as object).find(([, value]) => Array.isArray(value)) ?? []
}
