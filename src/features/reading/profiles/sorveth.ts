import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { laterHabits } from './laterHabits'
import { nembra } from './nembra'

export const sorveth: ReadingProfile = {
  ...nembra,
  ...laterHabits,
  upload: { ...nembra.upload, waits: '抄表数据上传中。。。', aside: true },
  // The bill of a reading that the server has taken is shown at the door.
  after: { advance: 'setting', atEnd: 'stays', notice: 'sent' },
  walk: {
    ...nembra.walk,
    stopsAt: { 未抄: 'unread', 已抄未上传: 'readUnsent', other: 'readSent' },
  },
  menu: nembra.menu.filter((entry) => entry !== menu.basePrice),
  bar: [],
}
