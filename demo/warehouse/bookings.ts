/*
 * Books meters into and out of the warehouse in two steps. `stage` checks a list and keeps it for
 * its user, and `book` turns it into a record once the user has sent the same data back. What
 * differs between the two directions stands in `sides`, so the methods are shared. A request that
 * can't be met throws a `Refusal` before any meter, order or record is touched.
 */
import { isDeepStrictEqual } from 'node:util'
import type { Meter, Staging, StockRecord } from '../../src/api/warehouse'
import type { Fields } from '../fields'
import type { Staff } from '../staff'
import { Refusal } from '../strict'
import type { World } from '../world'
import { monthsAgo } from '../utility/calendar'
import { contracts, nameOf } from './lists'
import { bookedAs, makeMeters, named } from './meters'
import { countOut, makeOrders } from './orders'

export type Side = 'In' | 'Out'

interface SideOfTheHouse {
  /** Members with a code, each with the list of its names. */
  coded: Partial<Record<keyof Staging, string>>
  fields: Fields
  /** By what its records are searched. A date that was chosen stands in a member of its own. */
  filters: Fields
  /** Why a meter can't go this way. */
  refuses(meter: Meter): string | false
}

const everyBooking: Fields = {
  meterInfoList: [{ meterNo: 'filled', '*': 'any?' }],
  handleKeeper: 'filled',
  warehouseKeeper: 'filled',
  quantity: 'number',
  meterUsage: 'text',
  remark: 'text',
}

export const sides: Record<Side, SideOfTheHouse> = {
  In: {
    coded: {
      inboundType: 'hv_inttype',
      handleKeeper: 'hv_inHandleKeeper',
      warehouse: 'hv_storetype',
      warehouseKeeper: 'storekeeper',
    },
    fields: {
      ...everyBooking,
      contractId: 'filled',
      contractNo: 'filled',
      inboundType: 'filled',
      warehouse: 'filled',
      purchaseUnit: 'text',
    },
    filters: {
      inboundId: 'text',
      inboundDate: 'text?',
      inboundDateStart: 'text',
      inboundType: 'text',
      contractNo: 'text',
      inboundDateText: 'text?',
      inboundTypeText: 'text?',
    },
    // A meter with an `id` is in stock already. False means that nothing stands in the way; a text
    // is the reason that `admit` appends to the meter number.
    refuses: ({ id }) => id !== undefined && '已入库',
  },
  Out: {
    coded: {
      outboundType: 'hv_outtype',
      handleKeeper: 'hv_outHandleKeeper',
      warehouseKeeper: 'storekeeper',
      useUnit: 'hv_receivingUnit',
    },
    fields: {
      ...everyBooking,
      contractNos: 'text',
      outboundType: 'filled',
      useUnit: 'filled',
      fileList: [{ ossId: 'filled', '*': 'any?' }],
      bindingType: 'filled?',
      bindingNumS: 'filled?',
      workflowIdS: 'filled?',
      bindingMeterTotal: 'number?',
      bindingOutMeterTotal: 'number?',
    },
    filters: {
      outboundId: 'text',
      outboundDate: 'text?',
      outboundDateStart: 'text',
      outboundType: 'text',
      outboundDateText: 'text?',
      outboundTypeText: 'text?',
    },
    // To leave, a meter needs an `id` and must not have gone out before, which status 2 tells.
    refuses: ({ id, waterMeterStatus }) =>
      id === undefined ? '未入库' : waterMeterStatus === 2 && '已出库',
  },
}

/** The warehouse's meters, work orders and bookings. */
export class Warehouse {
  meters = makeMeters()
  orders = makeOrders()
  /**
   * Keyed by side and user number, so each user has at most one staging per direction, and staging
   * again replaces it.
   */
  private staged = new Map<string, Staging>()
  /**
   * Newest first, both directions together.
   */
  private records: { side: Side; user: Staff; record: Staging & StockRecord }[] = []

  stage(side: Side, user: Staff, staging: Staging): void {
    const { coded } = sides[side]
    if (Number(staging.quantity) !== staging.meterInfoList.length)
      throw new Refusal('数量与水表清单不符')
    const numbers = staging.meterInfoList.map(({ meterNo }) => meterNo)
    // `admit` looks at one meter at a time and would let the same number pass twice.
    if (new Set(numbers).size < numbers.length) throw new Refusal('水表清单中有重复的表身号')
    for (const meterNo of numbers) this.admit(side, meterNo)
    // Adds the name beside each code, as `handleKeeperText` beside `handleKeeper`. A code without
    // a name in its list is refused.
    const texts = Object.entries(coded).map(([member, list]) => {
      const text = nameOf(list, staging[member as keyof Staging])
      if (!text) throw new Refusal(`参数 ${member} 的值无效`)
      return [`${member}Text`, text]
    })
    // Compared as text, so an id sent as a string still finds a numeric one.
    if (side === 'In' && !contracts.some(({ id }) => String(id) === String(staging.contractId)))
      throw new Refusal('合同不存在')
    this.staged.set(side + user.userno, { ...staging, ...Object.fromEntries(texts) })
  }

  staging = (side: Side, user: Staff) => this.staged.get(side + user.userno)

  drop = (side: Side, user: Staff) => void this.staged.delete(side + user.userno)

  /** Makes the staging a record: it must be sent as it was read, so that nothing unseen is booked. */
  book(side: Side, user: Staff, sent: unknown): void {
    const staging = this.staging(side, user)
    if (!staging) throw new Refusal('没有待确认的数据')
    // The staging goes through JSON to look as it did to the receiver: members that are undefined
    // vanish and would otherwise count as a difference. The comparison is strict, so "5" is not 5.
    if (!isDeepStrictEqual(sent, JSON.parse(JSON.stringify(staging))))
      throw new Refusal('数据已变化，请重新确认')
    // Another user may have booked a meter since it was staged, so all are checked again. The
    // moves wait for the end of this loop; in one loop, a refusal at the third meter would leave
    // two already moved.
    for (const { meterNo } of staging.meterInfoList) this.admit(side, meterNo)
    for (const meter of staging.meterInfoList) this.move(side, meter, staging)
    // The length is read before the record is added, so it counts the earlier ones.
    this.records.unshift({ side, user, record: recordOf(side, staging, this.records.length) })
    this.drop(side, user)
  }

  recordsOf(side: Side, user: Staff, filters: Record<string, string> = {}) {
    // The date as text stands beside the date itself, and no record has it.
    const wanted = Object.entries(filters).filter(
      ([name, text]) => text && name !== 'platform' && !name.endsWith('DateText'),
    )
    // A user sees just his own records. Filters match any part of the text, so "003" finds every
    // number that contains it.
    return this.records
      .filter((one) => one.side === side && one.user.userno === user.userno)
      .map(({ record }) => record)
      .filter((record) =>
        wanted.every(([name, text]) => String(record[name as keyof StockRecord]).includes(text)),
      )
  }

  /** Calibers that were read wrongly, before they are booked. */
  correct(user: Staff, meters: (Meter & { oldMeterNo: string })[]): void {
    const staging = this.staging('In', user)
    const staged = staging?.meterInfoList.map(({ meterNo }) => meterNo)
    // The corrections must name the staged meters completely and in the same order. Without a
    // staging the comparison fails as well, which is why the staging can be relied on below.
    if (
      !isDeepStrictEqual(
        staged,
        meters.map(({ oldMeterNo }) => oldMeterNo),
      )
    )
      throw new Refusal('水表清单已变化，请重新修改')
    // The old number served the comparison only and is dropped. From here on `book` expects the
    // corrected list to be sent back, not the former one.
    staging!.meterInfoList = meters.map(({ oldMeterNo: _, ...meter }) => named(meter))
  }

  private admit(side: Side, meterNo: string): void {
    const meter = this.meters.get(meterNo)
    if (!meter) throw new Refusal(`表身号${meterNo}不存在`)
    const refusal = sides[side].refuses(meter)
    if (refusal) throw new Refusal(`表身号${meterNo}${refusal}`)
  }

  private move(side: Side, meter: Meter, { workflowIdS, bindingNumS }: Staging): void {
    const place = bookedAs(side === 'In' ? 'stored' : 'out', Number(meter.meterNo))
    // The place is laid over the meter last, so it replaces whatever the staged list said about
    // it.
    this.meters.set(meter.meterNo, { ...named(meter), ...place })
    const chosen = String(workflowIdS ?? '').split(',')
    // Several orders may be chosen, parted by commas: "7,9" means two. An order that matches by
    // its id and by its binding number is still counted once.
    const bound = this.orders.filter(
      ({ workflowId, bindingNum }) => chosen.includes(workflowId) || bindingNum === bindingNumS,
    )
    countOut(bound, meter)
  }
}

export const warehouse = (world: World) => world.part('warehouse', () => new Warehouse())

function recordOf(side: Side, staging: Staging, earlier: number): Staging & StockRecord {
  const now = `${monthsAgo(0, new Date().getDate())} 09:12:33`
  // Both directions share one count: with four earlier records, an entry on 2026-12-15 gets
  // R20261215005, and a withdrawal right after it gets C20261215006.
  const number = `${now.slice(0, 10).replaceAll('-', '')}${String(earlier + 1).padStart(3, '0')}`
  const about: StockRecord =
    side === 'In'
      ? { inboundId: `R${number}`, inboundBatch: `RK${number}`, inboundDate: now }
      : { outboundId: `C${number}`, outboundBatch: `CK${number}`, outboundDate: now }
  const names: StockRecord = {
    meterUsage: nameOf('hv_wateruses', staging.meterUsage),
    purchaseUnitText: staging.purchaseUnit,
  }
  // The names go last because `meterUsage` replaces the code that the staging holds under the same
  // member.
  return { ...staging, ...about, ...names }
}
