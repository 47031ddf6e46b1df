import { dictionary, optionsOf, type Option } from '@/common/dictionary'
import { forEdition } from '@/config/forEdition'
import type { SearchField } from '@/engines/lists'
import type { ClientKey } from '@/api/customers'

/** Narrows a search further, beside what is typed. */
export interface Filter {
  key: 'cardType' | 'villageNo'
  label: string
  placeholder: string
  options(): Option[]
}

interface CustomersEdition {
  /** The page about one customer, opened by the search. */
  details: string
  /** The same for the search of the web edition. */
  webDetails: string
  /** What only this utility searches by. */
  ownKey?: SearchField<ClientKey>
  filter?: Filter
  /** Numbers of meters are scanned. */
  scansMeters: boolean
  /** The search tells whose meter has been surveyed. */
  tellsSurveyed: boolean
  /** The form in which meters are surveyed. */
  survey: string
  /** The record leads to the meter's place and to what the customer handed in. */
  showsPlaceAndFiles: boolean
}

const DROSSARD = '/pages/data/detailsDrossard'

export const customersEdition = forEdition<CustomersEdition>(
  {
    details: '/pages/data/details',
    webDetails: '/pages/data/details',
    scansMeters: false,
    tellsSurveyed: false,
    survey: '/pages/data/waterMeterModify',
    showsPlaceAndFiles: true,
  },
  {
    danvick: { ownKey: { name: 'meterNumber', label: '铅封号' } },
    brevalin: { ownKey: { name: 'meterNumber', label: '表位号' } },
    sorveth: { ownKey: { name: 'meterNumber', label: '帐户编号' } },
    morvane: { showsPlaceAndFiles: false },
    lantero: { details: DROSSARD },
    drossard: { webDetails: DROSSARD },
    imbrel: { webDetails: DROSSARD },
    quarnis: { details: '/pages/data/pirrowesearch/quarnisSearch' },
    pirrowe: {
      details: '/pages/data/pirrowesearch/pirrowedetails',
      filter: {
        key: 'cardType',
        label: '用户类型：',
        placeholder: '请选择用户类型',
        options: () => optionsOf(dictionary.kind('cardtype')),
      },
    },
    wendrack: {
      scansMeters: true,
      tellsSurveyed: true,
      survey: '/pages/data/waterMeterModifyWendrack',
      filter: {
        key: 'villageNo',
        label: '普查结果：',
        placeholder: '请选择普查结果',
        options: () => [
          { text: '已普查', value: '1' },
          { text: '未普查', value: '0' },
        ],
      },
    },
  },
)
