import type { Component } from 'vue'
import { getAccount, getClient, type ClientInfo } from '@/api/customers'
import type { Figure } from '@/components/FigureGrid.vue'
import { forEdition } from '@/config/forEdition'
import type { List } from '@/engines/lists'
import type { MisReply } from '@/http/mis'
import {
  detailsCards,
  paymentCards,
  readingCards,
  realBalance,
  valveCards,
  type CustomerCards,
} from './customerFields'
import {
  collectionVisits,
  feeDates,
  meterChanges,
  paidBills,
  payments,
  readBills,
  recentReadings,
  yearsBills,
} from './recordLists'
import { detailsMenu, paymentMenu, readingMenu, valveMenu, type CustomerMenu } from './customerMenu'
import MeterFile from './MeterFile.vue'
import ValvePanel from './ValvePanel.vue'

/** What stands beside the basic data: rows about the customer, or a part of the page with a life of its own. */
export type CustomerTab = { title: string } & (
  { list(clientId: string): List<unknown> } | { view: Component<{ clientId: string }> }
)

/** Everything in which the pages about a customer differ. */
export interface CustomerPage {
  load(clientId: string): Promise<MisReply<ClientInfo[]>>
  /** At the head of the page, as far as the server tells them. */
  figures(customer: ClientInfo): Figure[]
  cards: CustomerCards
  tabs: readonly CustomerTab[]
  menu: CustomerMenu
  /** To those before and after him in the book, where the utility wants that. */
  walks?: true
}

const owed = ({ arrearsMoney }: ClientInfo) => ({
  label: '欠费金额',
  value: arrearsMoney,
  owed: true,
})
const periods = ({ arrearsNum }: ClientInfo) => ({ label: '欠费期数', value: arrearsNum })
const penalty = ({ damagesMoney }: ClientInfo) => ({
  label: '违约金',
  value: damagesMoney,
  owed: true,
})

/** What the head of a page tells of the money: some utilities keep other accounts. */
const sums = (usual: CustomerPage['figures']) =>
  forEdition(
    { figures: usual },
    {
      brodmere: {
        figures: (customer) => [...usual(customer), { ...penalty(customer), label: '滞纳金' }],
      },
      morvane: { figures: (customer) => [owed(customer), penalty(customer), periods(customer)] },
    },
  ).figures

export const detailsPage: CustomerPage = {
  load: (clientId) => getClient(clientId, { isSplit: 1 }),
  figures: (customer) => [owed(customer), penalty(customer), periods(customer)],
  cards: detailsCards,
  tabs: [
    { title: '用水明细', list: yearsBills },
    { title: '换表记录', list: meterChanges('施工人员') },
  ],
  menu: detailsMenu,
  walks: true,
}

export const valvePage: CustomerPage = {
  load: getAccount,
  figures: sums((customer) => [
    { label: '帐户余额', value: customer.balance },
    owed(customer),
    periods(customer),
  ]),
  cards: valveCards,
  tabs: [
    { title: '开关阀', view: ValvePanel },
    { title: '水表档案', view: MeterFile },
    { title: '用水清单', list: paidBills },
  ],
  menu: valveMenu,
}

export const paymentPage: CustomerPage = {
  load: getAccount,
  figures: sums((customer) => [
    { label: '累计余额', value: realBalance(customer) },
    periods(customer),
  ]),
  cards: paymentCards,
  tabs: [
    { title: '缴费清单', list: payments },
    { title: '用水清单', list: readBills },
    { title: '催缴记录', list: collectionVisits },
  ],
  menu: paymentMenu,
}

export const readingPage: CustomerPage = {
  load: (clientId) => getClient(clientId),
  figures: (customer) => [
    owed(customer),
    { label: '余额', value: customer.balance },
    periods(customer),
  ],
  cards: readingCards,
  tabs: [
    { title: '近期抄表', list: recentReadings },
    { title: '换表记录', list: meterChanges('换表员') },
    { title: '费用日期', list: feeDates },
  ],
  menu: readingMenu,
}
