/*
 * Builds the stock of meters from a few boxes and sums up the meters of a staging. Each box is
 * unrolled into single meters, which get the names for their codes and the marks of the place
 * where they are. The resulting map is keyed by meter number. The helpers for names and marks are
 * exported too, and they return new objects instead of changing a meter.
 */
import type { Meter, StagedKind, StagingSummary } from '../../src/api/warehouse'
import { contracts, nameOf } from './lists'

export type Place = 'delivered' | 'stored' | 'out'

interface Delivery {
  /**
   * Number of the first meter; the box runs to first + size - 1.
   */
  first: number
  size: number
  factory: string
  type: string
  caliber: string
  /**
   * Index into contracts, not a contract's id.
   */
  contract: number
  place: Place
}

const remote20 = { factory: '1', type: '2', caliber: '20', contract: 0 }
const mechanical15 = { factory: '2', type: '1', caliber: '15', contract: 1 }
/**
 * Has no caliber, so each ultrasonic box must name its own.
 */
const ultrasonic = { factory: '3', type: '3', contract: 2 }

/** Meters come in boxes with running numbers. */
const deliveries: Delivery[] = [
  { first: 418823601, size: 80, ...remote20, place: 'delivered' },
  { first: 418823681, size: 20, ...remote20, place: 'stored' },
  { first: 418901001, size: 60, ...mechanical15, place: 'delivered' },
  { first: 418950001, size: 12, ...ultrasonic, caliber: '50', place: 'delivered' },
  { first: 418960001, size: 4, ...ultrasonic, caliber: '100', place: 'delivered' },
  { first: 417120001, size: 60, ...remote20, place: 'stored' },
  { first: 417130001, size: 60, ...mechanical15, place: 'stored' },
  { first: 417140001, size: 12, ...ultrasonic, caliber: '50', place: 'stored' },
  { first: 416000001, size: 20, ...mechanical15, place: 'out' },
]

export function makeMeters(): Map<string, Meter> {
  // The box from 418823601 with 80 meters ends at 418823680, and the next starts at 418823681.
  // Boxes must not overlap, or the map below would keep only the later meter of a number.
  const meters = deliveries.flatMap(({ first, size, factory, type, caliber, contract, place }) =>
    Array.from({ length: size }, (_, index): Meter => {
      const meter: Meter = {
        meterNo: String(first + index),
        meterFactory: factory,
        meterType: type,
        caliber,
        contractNo: contracts[contract].contractNo,
      }
      return { ...named(meter), ...bookedAs(place, first + index) }
    }),
  )
  return new Map(meters.map((meter) => [meter.meterNo, meter]))
}

/** The names that belong to a meter's codes. */
export function named(meter: Meter): Meter {
  // Derived from the codes as they are now, so this has to run again after a code such as the
  // caliber changes. An unknown code gives an empty name.
  const names: Partial<Meter> = {
    meterFactoryText: nameOf('meterFactoryConvert', meter.meterFactory),
    meterTypeText: nameOf('meterTypeConvert', meter.meterType),
    caliberText: nameOf('meterCaliberConvert', meter.caliber),
  }
  return { ...meter, ...names }
}

export function bookedAs(place: Place, id: number): Partial<Meter> {
  // Nothing to add for a delivered meter: without an id and a status it is not in stock yet.
  if (place === 'delivered') return {}
  return place === 'out' ? { id, waterMeterStatus: 2, state: 1 } : { id, waterMeterStatus: 1 }
}

/** The meters of a staging by caliber and by kind. Large ones are pointed out: they are often taken for others. */
export function summaryOf(meters: Meter[]): StagingSummary {
  const byCaliber = grouped(meters, ({ caliber }) => String(caliber))
  // A kind is type, factory and caliber together, so two factories' DN20 meters share a caliber
  // row but get separate kind rows.
  const byKind = grouped(meters, ({ meterType, meterFactory, caliber }) =>
    [meterType, meterFactory, caliber].join(),
  )
  // The first meter of a group can speak for its kind, since a group is created only with a meter
  // in it. Highlighting starts at 50 inclusive: "50" is marked, "40" is not.
  return {
    total: meters.length,
    caliberTotalList: [...byCaliber].map(([caliber, { length }]) => ({ caliber, total: length })),
    meterInfoVOList: [...byKind.values()].map((kind): StagedKind => ({
      meterTypeText: kind[0].meterTypeText,
      meterFactoryText: kind[0].meterFactoryText,
      caliberText: kind[0].caliberText,
      total: kind.length,
      ifHighlight: Number(kind[0].caliber) >= 50,
    })),
  }
}

function grouped(meters: Meter[], keyOf: (meter: Meter) => string): Map<string, Meter[]> {
  const groups = new Map<string, Meter[]>()
  for (const meter of meters) {
    // Appends to the group or starts it. The map keeps the order in which keys first appear, and
    // so do the rows of the summary.
    groups.set(keyOf(meter), [...(groups.get(keyOf(meter)) ?? []), meter])
  }
  return groups
}
