/*
 * Finds customers by the same keys as the app's search and shows each one's last two readings,
 * their difference and the reader. The request names no page or size.
 */
import { findClients, type ClientInfo, type ClientKey } from '@/api/customers'
import { dictionary, spellName } from '@/common/dictionary'
import { isSet, number, text } from '@/common/stored'
import { answerOf, NOTHING_FOUND, refusesEmpty, type List } from '@/engines/lists'
import { told } from '../told'
import { customerKeys } from './customerSearch'

/**
 * With 120 before and 135 now this gives "15". Unless both readings are set it gives an empty
 * text, so that a missing one isn't counted as zero.
 */
const usage = ({ preTo, thisTo }: ClientInfo) =>
  isSet(preTo) && isSet(thisTo) ? String(number(thisTo) - number(preTo)) : ''

/** What the customers whom a search finds have used since the reading before, all at once. */
export const waterUse: List<ClientInfo, ClientKey> = {
  loads: 'searched',
  search: {
    oneAtATime: true,
    keepsRows: true,
    fields: customerKeys,
    refuses: refusesEmpty,
  },
  load: async ({ searched = {} }) => answerOf(await findClients(searched), NOTHING_FOUND),
  card: (customer) => ({
    name: text(customer.clientName),
    lines: [
      ...told(
        customer,
        ['地址', 'address'],
        ['户号', 'clientId'],
        ['上期表数', 'preTo'],
        ['当期表数', 'thisTo'],
      ),
      { label: '用水量：', value: usage(customer), strong: true },
      { label: '抄表员：', value: spellName(customer.copyUser, dictionary.caption('抄表员')) },
    ],
  }),
}
