import type { Coded } from '@/common/dictionary'
import { storage } from '@/platform/storage'
import { changeField } from '../changeCustomer'
import { edits } from '../../parts/customerEdits'
import type { ReadingSession } from '../../session'

/** The districts and streets of the utility's city, as they were downloaded. */
interface City {
  addressCity: string
  countyList: { address_county: string; townList: { address_town: string }[] }[]
}

const named = (name: string): Coded => ({ pam: name, pav: name })

/** Writes a customer's address anew from the city's own names. */
export function setAddress(session: ReadingSession): void {
  const [city] = storage.get<City[]>('addressStandData') ?? []
  const counties = city?.countyList ?? []
  const districts = counties.map(({ address_county }) => named(address_county))
  const streets = new Map(
    counties.map(({ address_county, townList }) => [
      address_county,
      townList.map(({ address_town }) => named(address_town)),
    ]),
  )
  const none: Coded[] = []
  session.services.screen.fill({
    title: '地址信息',
    inputs: [
      { label: '市：', value: city?.addressCity, fixed: true },
      { label: '区：', entries: () => districts },
      { label: '街道：', entries: ([, district]) => streets.get(district) ?? none },
      { label: '详细地址：', placeholder: '请输入', long: true },
    ],
    async send([cityName, district, street, detail]) {
      if (district && street)
        return changeField(session, edits.address, cityName + district + street + detail.trim())
      session.services.screen.toast({ text: '请填写区 或 街道 ' })
      return false
    },
  })
}
