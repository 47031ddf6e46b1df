import type { ClientInfo } from '@/api/customers'
import { emptyTaskFeeUpload } from '@/api/fees'
import { text } from '@/common/stored'
import { codes, stay, type Form } from '@/engines/forms'
import { neededCustomer } from '@/engines/forms/neededCustomer'
import { businessPhotos, type Photo } from '@/engines/photos'
import { accepted } from '@/http/mis'
import { realBalance } from '../record/customerFields'

interface Visit {
  remark: string
  photos: Photo[]
}

/** The customer whom the page that opened this one had on the screen. */
function handedOver(empydata = ''): ClientInfo | undefined {
  try {
    const customer = JSON.parse(empydata) as ClientInfo | null
    return customer?.clientId ? customer : undefined
  } catch {
    return undefined
  }
}

/** A call on a customer who owes, made without a task. */
export async function freeVisitForm(query: {
  empydata?: string
  realBalance?: string
}): Promise<Form<Visit> | undefined> {
  const customer = handedOver(query.empydata) ?? (await neededCustomer())
  if (!customer) return undefined
  const { clientId, clientName } = customer
  return {
    id: 'visit',
    customer,
    values: { remark: text(customer.remark), photos: [] },
    fields: [
      {
        kind: 'line',
        label: '累计余额：',
        text: () => query.realBalance || realBalance(customer),
      },
      { kind: 'longText', name: 'remark', label: '备注：', placeholder: '请添加备注' },
      {
        kind: 'photos',
        name: 'photos',
        label: '上传图片：',
        max: 9,
        whenFull: 'clear and pick',
        album: businessPhotos(text(clientId)),
      },
    ],
    actions: [
      {
        text: '提交',
        async run(visit) {
          const { remark, photos: photoFile } = codes(visit)
          const told = remark || text(customer.remark) ? { remark } : {}
          await accepted(emptyTaskFeeUpload({ clientId, clientName, photoFile, ...told }))
          return '催缴记录上传成功'
        },
        after: stay,
      },
    ],
  }
}
