import type { EChartsCoreOption } from 'echarts/core'

// Texts look as the theme has them elsewhere: SVG takes its variables as they are.
export const nameStyle = { color: 'var(--app-ink-2)', fontSize: 13 }
const numberStyle = {
  color: 'var(--app-ink)',
  fontSize: 18,
  fontWeight: 700,
}

/** A name below it takes so much, in pixels. */
export const COLUMN = 58

/** So few have room for four signs each, also in large text. */
const FEW = 3

/** Else names in large text would run into each other. A month such as "2026-12" is narrow enough. */
function inTwoLines(name: string): string {
  const half = Math.ceil(name.length / 2)
  return /^(.{0,3}|[\d-]{4,7})$/.test(name) ? name : `${name.slice(0, half)}\n${name.slice(half)}`
}

export interface Series {
  name?: string
  /** A variable of the theme. */
  colour: string
  counts: readonly (number | undefined)[]
}

/** Flat columns with their number on top and their name below. */
export const columnsOption = (
  names: readonly string[],
  series: readonly Series[],
): EChartsCoreOption => ({
  grid: { left: 0, right: 0, top: 28, bottom: 40 },
  xAxis: {
    type: 'category',
    data: names,
    axisTick: { show: false },
    axisLine: { lineStyle: { color: 'var(--app-line)' } },
    axisLabel: {
      ...nameStyle,
      interval: 0,
      width: 54,
      overflow: 'break',
      lineHeight: 17,
      formatter: (name: string) =>
        names.length <= FEW && name.length <= 4 ? name : inTwoLines(name),
    },
  },
  yAxis: { show: false },
  series: series.map(({ name, colour, counts }) => ({
    name,
    type: 'bar',
    data: counts,
    barWidth: `${45 / series.length}%`,
    // One or two columns alone would fill the card.
    barMaxWidth: 56,
    itemStyle: { color: `var(${colour})`, borderRadius: [4, 4, 0, 0] },
    label: { ...numberStyle, show: true, position: 'top' },
    silent: true,
  })),
})
