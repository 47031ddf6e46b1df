import { stepsFrom, type BillColumn } from '@/api/bills'
import { text } from '@/common/stored'
import { checksOf, isEditable, isPhoto } from '../billColumns'
import { membersOf } from './householdRows'

type Members = Record<string, unknown>

/** A bill's photo on the phone, as its record tells it. */
interface BillPhoto {
  name: string
  /** The engine's, or its name until the engine has it. */
  id: string
  /** The field in which it stands. */
  field: string | null
}

/** The same in SQL, of the photos that a table `photo` holds. */
export const photosAsJson = (from: string) =>
  `select json_group_array(json_object('name', iname, 'id', coalesce(fileid, iname), 'field', columncode))
    from (select iname, fileid, columncode ${from} order by photo.rowid)`

const idsIn = (value: unknown) => text(value).split(',').filter(Boolean)

/** What stands in a photo field: what it had at the engine, as far as its user has left that, and what the phone has. */
function idsOf(column: BillColumn, named: Members, photos: readonly BillPhoto[]): string {
  const { columncode, columnValue, defaultvalue } = column
  const before = idsIn(text(columnValue) || defaultvalue)
  const left = idsIn(named[columncode]).filter((id) => before.includes(id))
  return [...left, ...photos.flatMap(({ field, id }) => (field === columncode ? id : []))].join()
}

/**
 * A decision that has waited names its photos as they are when it goes out: some may have come or gone since it was made.
 * `lacks` tells the user which one must be there and isn't.
 */
export function withPhotos(
  decision: unknown,
  step: unknown,
  json: unknown,
): { decision: Members; lacks?: string } {
  const photos: BillPhoto[] = JSON.parse(text(json))
  // One that was taken without a network stands there under its file's name.
  const named = membersOf(
    photos.reduce((all, { name, id }) => all.replaceAll(name, id), text(decision)),
  )
  const [{ data } = { data: [] }] = stepsFrom(step)
  const fields = data.filter((column) => isPhoto(column) && isEditable(column))
  const filled = fields.filter(({ columncode }) => columncode in named)
  if (!filled.length) return { decision: named }
  const values = filled.map((column) => [column.columncode, idsOf(column, named, photos)] as const)
  const lacking = filled.find(({ isblank }, at) => isblank === '1' && !values[at][1])
  const fieldids = values.flatMap(([, ids]) => ids || []).join()
  return {
    decision: { ...named, ...Object.fromEntries(values), fieldids },
    lacks: lacking && checksOf(lacking)[0].text,
  }
}
