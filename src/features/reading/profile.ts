import type { ClientInfo } from '@/api/customers'
import type { PhoneSetting } from '@/config/phoneSettings'
import type { EditName, FieldEdit } from './parts/customerEdits'
import type { Layout } from './parts/readingFields'
import type { Gate } from './parts/gates'
import type { ReadingMenuEntry } from './parts/readingMenu'
import type { ReadingColumn, ReadingQuery, TaskRow } from './row'
import type { ReadingCheck, Comparison } from './rules/checks'
import type { RowTest } from './rules/rowTests'
import type { UploadForm } from './upload/sentRecord'
import type { Reference } from './rules/reference'
import type { ColumnValues, Emptied, SavedColumns, SavedEvidence } from './rules/savedColumns'
import type { UsageRules } from './rules/usage'
import type { Direction, StopFilter, WalkOrder } from './rules/walk'
import type { StateRule } from './rules/waterState'
import type { PhotoRules, Toast } from './phone/services'

/** Where the memo of a customer who comes on screen starts. */
export type MemoStart =
  | 'own'
  /** The row's memo, else that of the previous reading. */
  | 'ownOrPrevious'
  | 'empty'

/**
 * The rules by which one utility's readers work: everything in which reading screens differ. The session runs
 * them, the view shows them.
 *
 * A further screen is a record in `profiles/`, mostly `commonProfile` with the utility's differences, and a page
 * that hands it to `FieldListScreen`. A test beside it tries its checks and arrows, a journey its fields.
 */
export type ReadingProfile = Rules & (Comparing | NotComparing)

/** A check that compares is refused where nothing is there to compare with. */
interface Comparing {
  reference: Reference
  checks: readonly Comparison[]
}
interface NotComparing {
  reference?: undefined
  checks: readonly ReadingCheck[]
}

interface Rules {
  /** How the reading goes to the server, and the table that it is taken into. */
  upload: UploadForm & {
    /** The reader waits for the answer, under this text, and is told whatever comes of it. */
    waits?: string
    /** He reads on meanwhile. */
    aside?: boolean
    texts: { taken?: Toast; refused: string }
  }

  // While the reader types
  entry: {
    /** Where the utility doesn't call it 本期行至. */
    label?: string
    /** Where an empty field asks in other words. */
    prompt?: string
    clean(typed: string, row: TaskRow): string
    maxLength?: number
    /** The app's own keypad is there from the start, not only by the reader's setting. */
    ownKeypad?: boolean
    /** The field waits for a tap, and the phone's keyboard doesn't save. */
    waitsForTap?: boolean
    /**
     * Water that passed beside the meter is typed too: where the field stands while the reader's setting shows it.
     * `always` stands open without the setting; `saved` has no field, but counts what another screen has saved.
     */
    supplement?: 'open' | 'folded' | 'always' | 'saved'
    /** Customers who pay a fee that the reader types. */
    extraFee?: RowTest
    /** Meters whose usage is typed; the reading follows from it. */
    typedUsage?: RowTest
    /** A customer's stored reading stands in the field from the start. */
    startsWithStored?: boolean
    /** The way in which the reading was come by is chosen below it, and kept at once. */
    keepsMethod?: boolean
    /** A saved reading can be typed anew until the server has it. */
    correctable?: boolean
  }
  memo: {
    /** Where the utility doesn't call it 抄表备注. */
    label?: string
    /** For the customer that the page is opened for, for one reached by an arrow, and for the next after a save. */
    opened: MemoStart
    walkedTo: MemoStart
    advancedTo: MemoStart
    /** Takes out what the server can't read, at every key. */
    clean?(memo: string): string
    /** Takes out more when the memo is stored. */
    cleanStored?(memo: string): string
    /** A walk stores the memo of the customer who is left. */
    storedOnLeaving?: boolean
    /** The memo of a saved reading can be changed until the server has it, with a key of its own. */
    afterReading?: boolean
  }
  /** Meters that were set to zero or replaced: their reading may be lower than the previous one. */
  mayReadLower: RowTest
  usage: UsageRules
  liveFee?: LiveFee

  // When a customer comes on screen
  welcome?: readonly Gate[]

  // When the reader saves
  gates: readonly Gate[]
  /** Steps between a passed or confirmed check and the writing. */
  lastGates?: readonly Gate[]
  save: SavedColumns & SavedEvidence
  /** Without a usable network the last good point stands in at once; `always` waits for a fix even then. */
  position: 'whenOnline' | 'always'

  // After a save
  after: {
    /** On to the next unread customer: by the reader's setting, always or never. */
    advance: 'setting' | 'always' | 'never'
    saved?: Toast
    /** Said first when there is no network. */
    offline?: Toast
    /** When no unread customer is left, the saved one stays open for entry, or is shown as read. */
    atEnd: 'stays' | 'reloads'
    /**
     * The notice comes up once the reading is saved offline or taken by the server. `shown`: of the customer on
     * screen, and the next one waits for it; `sent`: of whoever was sent, though the reader has gone on.
     */
    notice?: 'shown' | 'sent'
  }

  // Back and forward
  walk: {
    order: WalkOrder | ((query: ReadingQuery) => WalkOrder)
    /** By the list's tab; `other` stands for every tab without a line of its own. */
    stopsAt: { other: Stops; [tab: string]: Stops }
    /** The screen has a switch that makes the arrows stop at every customer, whatever the tab. */
    allSwitch?: boolean
    /** A typed reading is saved instead of left behind. */
    savesTyped?: boolean
    /** Says which way it went. */
    says?: boolean
    /** Only a swipe walks. */
    withoutArrows?: boolean
    swipe?: Swipe
  }

  cancel: Emptied & {
    /** The page closes afterwards. */
    leaves?: boolean
    /** The reading stands in the field again, to be put right; else only one that the server refused. */
    keepsTyped?: boolean
  }
  /** What else a row gets when a zero reset is taken back. */
  zeroTakenBack?: ColumnValues
  /** Where the utility changes a field otherwise than most. */
  edits?: Partial<Record<EditName, FieldEdit>>
  refresh?: Refresh
  /** A water state that a reader chooses is stored as its name or with its code. */
  stateChange: 'name' | 'coded'
  stateRule?: StateRule
  photo: PhotoRules

  // What the screen shows
  layout: Layout
  /** Stands in for the layout while the reader has the details switched on. */
  detailedLayout?: Layout
  menu: readonly ReadingMenuEntry[]
  /** Icons beside the menu's. */
  bar?: readonly ReadingMenuEntry[]
}

/** The fee is estimated while the reader types. */
export interface LiveFee {
  /** A usage below 0 has no fee; the last one stays in sight until there is a new one. */
  lastStays?: boolean
  /** Where prices are missing, this question offers to fetch them. */
  missingPrices?: string
}

/** A swipe over the record does the same as the arrows. */
export interface Swipe {
  /** In milliseconds. */
  longerThan?: number
  shorterThan?: number
  /** Without it a swipe doesn't walk. */
  setting?: PhoneSetting
  /** A typed reading is saved, whatever the setting and the arrows do. */
  savesTyped?: boolean
}

/** Which customers the arrows stop at: the same both ways, or others on the way back. */
export type Stops = StopFilter | Readonly<Record<Direction, StopFilter>>

/** What the server's record of a customer may change on the phone. */
export interface Refresh {
  isSplit?: 1
  /** Column and the record's member. */
  columns: Partial<Record<ReadingColumn, keyof ClientInfo>>
  /** The customer's state is stored as its code and name, or as the name alone. */
  state: 'coded' | 'name'
  /** A reading that the phone holds as sent and the server doesn't know is to be taken again. */
  takesBackLost?: boolean
}
