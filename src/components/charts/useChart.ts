import type { EChartsCoreOption, EChartsType } from 'echarts/core'
import { onBeforeUnmount, onMounted, watch, type Ref } from 'vue'

/** Draws a chart in an element, and again whenever its values or its room change. */
export function useChart(element: Ref<HTMLElement | null>, option: () => EChartsCoreOption): void {
  let chart: EChartsType | undefined
  let gone = false
  let draw = () => {}
  const room = new ResizeObserver(() => chart?.resize())

  onMounted(async () => {
    const { init } = await import('./echarts')
    if (gone || !element.value) return
    chart = init(element.value)
    // The library measures its texts before the page lays them out.
    const { fontFamily } = getComputedStyle(element.value)
    draw = () => chart?.setOption({ textStyle: { fontFamily }, ...option() }, { notMerge: true })
    draw()
    room.observe(element.value)
  })
  watch(option, () => draw())
  onBeforeUnmount(() => {
    gone = true
    room.disconnect()
    chart?.dispose()
  })
}
