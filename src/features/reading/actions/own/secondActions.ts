import { text } from '@/common/stored'
import { guiDeFine } from '../changeCustomer'
import { openLocation } from '../links'
import type { ReadingActions } from '../readingActions'

export const secondActions = {
  openLocation: (session) => openLocation(session, { ownPlaceFirst: true }),
  /** Whoever sets a meter to zero here starts where it was last read. */
  toZeroPage: (session) =>
    session.services.screen.fill({
      title: '手工归零',
      inputs: [
        {
          label: '旧表行至:',
          placeholder: '输入旧表行至',
          numeric: true,
          digits: true,
          maxLength: 11,
          value: text(session.state.item?.preTo),
        },
        { label: '新表行至:', placeholder: '输入新表行至', value: '0', fixed: true },
      ],
      send: ([oldTo, newTo]) => guiDeFine(session, { oldTo, newTo }),
    }),
} satisfies ReadingActions
