import type { Component } from 'vue'
import {
  IconAdjustments,
  IconArrowsExchange,
  IconClipboardList,
  IconDroplet,
  IconDropletOff,
  IconHomePlus,
  IconPhoneCall,
  IconReplace,
  IconTool,
} from '@tabler/icons-vue'

/** Every utility has flows of its own, so the words in their names tell what they are about. */
const icons: readonly [RegExp, Component][] = [
  [/装/, IconHomePlus],
  [/修/, IconTool],
  [/换表/, IconReplace],
  [/过户/, IconArrowsExchange],
  [/停|销/, IconDropletOff],
  [/性质|变更/, IconAdjustments],
  [/热线|投诉/, IconPhoneCall],
  [/水/, IconDroplet],
]

export const flowIcon = (flowname: string): Component =>
  icons.find(([words]) => words.test(flowname))?.[1] ?? IconClipboardList
