import type { Ref } from 'vue'
import { photoSet, type Photo } from '@/engines/photos'
import type { Field } from './form'

type PhotosField<V> = Extract<Field<V>, { kind: 'photos' }>

/** The photos of a form: a set for each name among its answers. */
export function photoFields<V extends object>(values: Ref<V>) {
  const sets = new Map<string, ReturnType<typeof photoSet>>()
  const all = () => [...sets.values()]

  async function lay(fields: readonly Field<V>[]): Promise<void> {
    const names = new Set<string>()
    for (const field of fields) {
      if (field.kind !== 'photos' || names.has(field.name)) continue // several fields may share their photos
      names.add(field.name)
      await add(field) // until then the screen goes on with the former one
    }
    for (const name of sets.keys()) if (!names.has(name)) sets.delete(name)
  }

  async function add(field: PhotosField<V>): Promise<void> {
    const photos = () => values.value[field.name] as Photo[]
    // Where a table keeps the photos, it knows better than a draft which there are.
    const earlier = (await field.album.earlier?.()) ?? photos()
    const state = (photo: Photo) => (photo.state === 'sent' ? 'sent' : 'waiting')
    const there = earlier.map((photo) => ({ ...photo, state: state(photo) }))
    Object.assign(values.value, { [field.name]: there })
    const set = photoSet(field, photos, (photo) => field.changed?.(values.value, photo))
    sets.set(field.name, set)
    if (!field.album.earlier) photos().forEach(set.sendAside)
  }

  return {
    lay,
    set: (name: string) => sets.get(name)!,
    areThere: () => sets.size > 0,
    /** Settles once all photos are stored: a large one takes a moment. */
    kept: async () => void (await Promise.all(all().map((set) => set.kept()))),
    /** Whether the form may go out: see `photoSet`. */
    ready: async () => (await Promise.all(all().map((set) => set.ready()))).every(Boolean),
  }
}

export type PhotoFields = ReturnType<typeof photoFields>
