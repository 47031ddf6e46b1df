import { expect, test } from 'vitest'
import { findEntry } from '@/common/dictionary'
import { newPhone } from '@/common/sqllite_utils/phone.fake'
import { insertSql } from '@/common/sqllite_utils/sqlutil'
import { setUsertype } from '../actions/changeCustomer'
import { phone } from '../phone/services.fake'
import { noCodes } from '../row'
import { ReadingSession } from '../session'
import { ulvasso } from './ulvasso'
import { myrthal } from './myrthal'
import { danvick } from './danvick'
import { orsella } from './orsella'
import { mostrel } from './mostrel'
import { quarnis } from './quarnis'
import { gandrevik } from './gandrevik'
import {
  type Case,
  asked,
  saved,
  above,
  below,
  photoOfEstimate,
  photoAbove200,
  commonCases,
  alsoBackToRead,
  usualCustomer,
  tryScreens,
} from './tryScreens.fake'

const ulvassoCases: Case[] = [
  ...commonCases,
  ['300', { waterType: 'C01:居民生活用水' }, saved({ byyl: 200, sfje: '500.00' })],
  ['301', { waterType: 'C01:居民生活用水' }, photoAbove200],
  ['1101', { waterType: 'O01:特种行业用水' }, saved({ byyl: 1001, sfje: '2502.50' })],
  ['110', { waterState: '2:估抄' }, photoOfEstimate],
  ['109', { lastWaterNum: '1,1,1' }, saved({ byyl: 9, sfje: '22.50' })],
  ['110', { unsentOf: '2026-02-28' }, saved({ byyl: 10, sfje: '25.00' })],
]

/** These compare with the third usage; where it was left empty, with 1. */
const thirdUsage: Case[] = [
  ['130', { lastWaterNum: '12,15,20' }, saved({ byyl: 30, sfje: '75.00' })],
  ['131', { lastWaterNum: '12,15,20' }, asked(above, 'above')],
  ['114', { lastWaterNum: '12,15,30' }, asked(below, 'below')],
  ['110', { lastWaterNum: '12,15,' }, asked(above, 'above')],
  ['400', { lastWaterNum: '12,15' }, saved({ byyl: 300, sfje: '750.00' })],
  ['400', { lastWaterNum: 12 }, saved({ byyl: 300, sfje: '750.00' })],
]

/** These compare with the first usage. */
const firstUsage: Case[] = [
  ['118', { lastWaterNum: '12,15,20' }, saved({ byyl: 18, sfje: '45.00' })],
  ['119', { lastWaterNum: '12,15,20' }, asked(above, 'above')],
  ['114', { lastWaterNum: 30 }, asked(below, 'below')],
  ['400', { lastWaterNum: 'undefined' }, saved({ byyl: 300, sfje: '750.00' })],
]

tryScreens({
  screens: { ulvasso, myrthal, danvick, orsella },
  saves: [...ulvassoCases, ...thirdUsage],
  arrows: alsoBackToRead,
})

tryScreens({
  screens: { mostrel, quarnis, gandrevik },
  saves: [...ulvassoCases, ...firstUsage],
  arrows: alsoBackToRead,
})

const estimating = { ulvasso, mostrel }
const estimated = [
  { pam: '2', pav: '估抄' },
  { pam: '3', pav: '门锁' },
]
const waterstatus = [{ pam: '1', pav: '正常' }, ...estimated]

test.each<[keyof typeof estimating, string | null, string, number]>([
  ['ulvasso', '2', '3', 0],
  ['ulvasso', '2', '1', 1],
  ['ulvasso', '1', '2', 1],
  ['ulvasso', null, '2', 1],
  ['mostrel', '2', '3', 1],
])(
  '%s: a customer whose previous state was %s gets the state %s',
  async (name, gcbeizhu, pam, changes) => {
    await newPhone()
    const customer = { ...usualCustomer, gcbeizhu }
    await insertSql('tb_task', Object.keys(customer).join(','), [customer])
    const { services, said } = phone()
    services.codes = async () => ({ ...noCodes, waterstatus, waterstatusgc: estimated })
    const session = new ReadingSession(estimating[name], usualCustomer, services)
    await session.toGetItem()
    await setUsertype(session, findEntry(pam, waterstatus)!)
    expect(services.customer.updClientInfo).toHaveBeenCalledTimes(changes)
    const agreed = ['数据上传中...', '数据提交成功', '-']
    expect(said).toEqual(changes ? agreed : ['上期估抄本期不允许估抄!'])
  },
)
