/*
 * Builds the menus of rarer tasks on the customer pages. Some entries bring up a form over the
 * record, some go to another page, some act on the spot. A menu is called with the desk, which
 * gives the customer and the way to show a form; the area's settings and the user's rights decide
 * on some of the entries. What another page needs goes along in the query or, for the survey,
 * through storage.
 */
import {
  IconCertificate,
  IconCoin,
  IconDroplet,
  IconDropletOff,
  IconGauge,
  IconListCheck,
  IconMapPin,
  IconNote,
  IconPhone,
  IconReplace,
  IconTool,
  IconWriting,
} from '@tabler/icons-vue'
import type { Component } from 'vue'
import { updClientInfo, type ClientInfo } from '@/api/customers'
import { agreed, SUBMITTED } from '@/common/agreed'
import { chooseFrom } from '@/common/chooseFrom'
import { dictionary } from '@/common/dictionary'
import { text } from '@/common/stored'
import type { SideMenuEntry } from '@/components/SideMenu.vue'
import { thisArea } from '@/config/thisArea'
import type { Form } from '@/engines/forms'
import { toast } from '@/platform/dialogs'
import { navigation, type PageQuery } from '@/platform/navigation'
import { storage } from '@/platform/storage'
import { customersEdition } from '../edition'
import {
  certificateForm,
  ownName,
  ownNumber,
  phoneForm,
  placeForm,
  remarkForm,
  specialReadingForm,
  type ShownCustomer,
} from './changes'
import { realBalance, spelledOut } from './customerFields'
import { showMeterPlace } from './meterPlace'
import { rightsTo } from './customerRights'

/** The record on the screen, and the sheet that comes up over it. */
export interface Desk extends ShownCustomer {
  fillIn<V extends object>(title: string, form: Form<V>): void
}

/** What is rarely done with a customer. */
export type CustomerMenu = (desk: Desk) => SideMenuEntry[]

/**
 * The form is made when the entry is tapped, not when the menu is built, so it starts from the
 * desk as it is then.
 */
const change = <V extends object>(
  desk: Desk,
  title: string,
  icon: Component,
  form: (desk: Desk) => Form<V>,
): SideMenuEntry => ({ text: title, icon, run: () => desk.fillIn(title, form(desk)) })

const phone = (desk: Desk, isReader: (customer: ClientInfo) => boolean): SideMenuEntry =>
  change(desk, '修改手机号码', IconPhone, () => phoneForm(desk, isReader))

/** Some utilities' staff know the entry by another name. */
const ownersPhone = (desk: Desk): SideMenuEntry => ({ ...phone(desk, ownName), text: '电话修改' })

const page = (text: string, icon: Component, path: string, query?: PageQuery): SideMenuEntry => ({
  text,
  icon,
  run: () => void navigation.open(path, query),
})

/** The survey forms find the customer in storage. */
const survey = (customer: ClientInfo, text = '水表普查'): SideMenuEntry => ({
  text,
  icon: IconGauge,
  run() {
    // Must be written before the page opens, since the survey form reads the customer from here.
    storage.set('waterNews', JSON.stringify(spelledOut(customer)))
    void navigation.open(customersEdition.survey)
  },
})

/** Tasks for the meter, which others carry out. */
const orders = ({ clientId: clientid }: ClientInfo) => [
  page('生成换表任务', IconReplace, '/pages/business/bmeter/changeMeter', { clientid }),
  page('生成停水任务', IconDropletOff, '/pages/business/bmeter/stopWater', { clientid }),
  page('生成复水任务', IconDroplet, '/pages/business/bmeter/openWater', { clientid }),
]

const certificate = (desk: Desk): SideMenuEntry => ({
  text: '修改证件号码',
  icon: IconCertificate,
  // Only an empty number can be filled in: with any text in it the user gets the message and no
  // form.
  run() {
    if (text(desk.customer.certificateno)) toast('证件号码不为空，不允许修改')
    else desk.fillIn('证件号码修改', certificateForm(desk))
  },
})

export const detailsMenu: CustomerMenu = (desk) => {
  const { customer } = desk
  const { clientId } = customer
  // Either the area's setting or the user's own right is enough to bring both survey entries.
  const surveys = thisArea.metersurvey || rightsTo('searchMeter').length > 0
  return [
    phone(desk, ownNumber),
    change(desk, '修改本期备注', IconNote, remarkForm),
    ...(thisArea.waterseat ? [change(desk, '修改水表位置', IconMapPin, placeForm)] : []),
    ...(thisArea.specialMeter ? [change(desk, '手工特抄', IconWriting, specialReadingForm)] : []),
    ...(thisArea.idnumber ? [certificate(desk)] : []),
    ...(surveys
      ? [
          survey(customer),
          page('普查记录', IconListCheck, '/pages/data/dmeter/waterRecords', { clientId }),
        ]
      : []),
    ...orders(customer),
  ]
}

export const valveMenu: CustomerMenu = (desk) => [ownersPhone(desk), ...orders(desk.customer)]

/**
 * Asks again after a sending that didn't succeed, until one does or the user picks nothing. He
 * chooses by the `pav` of each entry, while its `pam` is what is sent.
 */
async function chooseInstallation({ clientId }: ClientInfo): Promise<void> {
  for (;;) {
    const mode = await chooseFrom(dictionary.kind('installmode'), ({ pav }) => pav, '安装方式:')
    if (!mode) return
    const wanted = { clientId, fieldName: '安装方式', newValue: mode.pam }
    if (await agreed(updClientInfo(wanted), '数据上传中...')) return toast(SUBMITTED)
  }
}

/**
 * `handed` travels in the query of the collection page: the balance less the arrears, and the
 * whole record as JSON with its codes spelled out. Both are worked out when the menu is built, not
 * at the tap.
 */
export const paymentMenu: CustomerMenu = (desk) => {
  const { customer } = desk
  const handed = {
    realBalance: realBalance(customer),
    empydata: JSON.stringify(spelledOut(customer)),
  }
  return [
    ownersPhone(desk),
    page('现场催收', IconCoin, '/pages/data/pirrowesearch/emptyFeeTask', handed),
    { text: '安装方式', icon: IconTool, run: () => void chooseInstallation(customer) },
  ]
}

/**
 * Without the right the menu is empty. With it, `slice` keeps the first match, so a right listed
 * twice doesn't double the entries. The survey entry bears the right's `fname`; if that is
 * undefined, the default title of `survey` steps in.
 */
export const readingMenu: CustomerMenu = ({ customer }) =>
  rightsTo('searchMeter')
    .slice(0, 1)
    .flatMap(({ fname }) => [
      { text: '查看位置', icon: IconMapPin, run: () => void showMeterPlace(customer) },
      survey(customer, fname),
    ])
