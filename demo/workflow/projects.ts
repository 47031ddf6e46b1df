/*
 * Answers for what surrounds an installation: messages to the customer, documents and the
 * construction log. Of these only the messages are kept, in a list of the world that sendSms adds
 * to and getSmsList reads. The documents are put together from the billno at each request, and a
 * log entry is only checked against its fields and its bill.
 */
import { Router } from 'express'
import type { Dossier, SentMessage } from '../../src/api/projects'
import { pageOf } from '../business/identity'
import { mis, Refusal, Reply } from '../strict'
import type { World } from '../world'
import { bills } from './allBills'
import { asker, atStep } from './members'

/** What belongs to an installation project: messages to the customer, documents and the site's log. */
const router = Router()
export default router

type Message = Required<SentMessage> & { billno: string }

/**
 * The list starts with one message for each bill that has households, dated when the bill was
 * taken in and sent to linkPhone where the customer has no mobileNo.
 */
const messages = (world: World) =>
  world.part('projectMessages', (): Message[] =>
    bills(world)
      .all.filter(({ households }) => households.length)
      .map(({ billno, customer, since }) => ({
        billno,
        msrtel: String(customer.mobileNo ?? customer.linkPhone),
        readytime: since,
        msrcontent: `${customer.clientName}您好，您的用水报装申请已受理。`,
      })),
  )

router.post(
  '/sendSms',
  mis(
    ({ world, body }) => {
      // Takes exactly 11 digits beginning with 1, such as 13900001234; a country prefix or spaces
      // are refused.
      if (!/^1\d{10}$/.test(body.mobile)) throw new Refusal('手机号格式不正确')
      const { billno } = bills(world).find({ billno: body.billno })
      // The 'sv' locale writes 2027-01-05 10:00:00, a form whose order as text is also its order
      // in time.
      const readytime = new Date().toLocaleString('sv')
      // Put in front, so that the newest message stands on the first page of getSmsList.
      messages(world).unshift({ billno, msrtel: body.mobile, readytime, msrcontent: body.content })
    },
    {
      encoding: 'form',
      fields: {
        appId: 'uuid',
        ltdno: 'filled',
        userno: 'filled',
        billno: 'filled',
        mobile: 'filled',
        content: 'filled',
      },
    },
  ),
)
router.post(
  '/getSmsList',
  mis(
    ({ world, body }) => {
      // An empty billno lists the messages of all bills.
      const found = messages(world).filter(({ billno }) => !body.billno || billno === body.billno)
      return pageOf(found, body.page, body.pagenum)
    },
    {
      encoding: 'form',
      fields: {
        ...asker,
        billno: 'text',
        processid: 'text',
        page: 'number',
        pagenum: 'number',
      },
    },
  ),
)
router.post(
  '/getProjectFile',
  mis(
    ({ world, body }) => {
      // This packet spells the member billNo, hence the renaming for find.
      const { billno } = bills(world).find({ billno: body.billNo })
      // For bill 42 the plan gets the fileid plan-42-a.
      const file = (id: string, filename: string) => ({ fileid: `${id}-${billno}-a`, filename })
      const data: Dossier[] = [
        { dossierName: '现场资料', data: [file('scene', '表位.jpg'), file('scene', '管线.jpg')] },
        { dossierName: '设计资料', data: [file('plan', '总平面图.pdf')] },
        { dossierName: '竣工资料', data: [] },
      ]
      return new Reply({ success: true, msg: '操作成功', data })
    },
    { encoding: 'form', fields: { billNo: 'filled' } },
  ),
)
// void discards the bill that was found, so the handler returns nothing and no log entry is
// stored.
router.post(
  '/saveConstructionLog',
  mis(({ world, body }) => void bills(world).find(body), {
    encoding: 'json',
    fields: {
      ...asker,
      ...atStep,
      cardno: 'filled',
      cardname: 'filled',
      address: 'filled',
      superviseno: 'filled',
      logtime: 'filled',
      result: 'filled',
      fieldids: 'text',
    },
  }),
)
