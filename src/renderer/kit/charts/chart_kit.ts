/** The parts of ECharts that the client uses. Loaded when the first chart is shown. */
import { BarChart, LineChart, PieChart, ScatterChart } from 'echarts/charts'
import {
  DataZoomComponent,
  GridComponent,
  LegendComponent,
  MarkLineComponent,
  TitleComponent,
  TooltipComponent,
} from 'echarts/components'
import { init, registerTheme, use } from 'echarts/core'
import { CanvasRenderer } from 'echarts/renderers'
import { TD_COLORS } from './td_colors'

use([
  BarChart,
  LineChart,
  PieChart,
  ScatterChart,
  DataZoomComponent,
  GridComponent,
  LegendComponent,
  MarkLineComponent,
  TitleComponent,
  TooltipComponent,
  CanvasRenderer,
])

// ECharts clears elements through `innerHTML`, which Trusted Types block without a policy. This
// policy replaces any HTML with an empty string.
window.trustedTypes?.createPolicy('default', { createHTML: () => '' })

const FONT = 'Segoe UI, PingFang SC, Microsoft YaHei, Noto Sans CJK SC, sans-serif'

const axis = {
  axisLine: { lineStyle: { color: TD_COLORS.line } },
  axisTick: { show: false },
  axisLabel: { color: TD_COLORS.ink3 },
  splitLine: { lineStyle: { color: TD_COLORS.grid } },
}

registerTheme('td', {
  color: [TD_COLORS.info, TD_COLORS.good, TD_COLORS.warn, '#7c8db5', '#e34d59', TD_COLORS.ink3],
  textStyle: { fontFamily: FONT },
  categoryAxis: { ...axis, splitLine: { show: false } },
  valueAxis: { ...axis, axisLine: { show: false } },
  title: { textStyle: { color: TD_COLORS.ink2, fontSize: 13, fontWeight: 600 } },
  legend: { textStyle: { color: TD_COLORS.ink2 } },
  tooltip: {
    renderMode: 'richText',
    borderColor: TD_COLORS.line,
    textStyle: { color: TD_COLORS.ink2, fontSize: 12 },
  },
})

export const createChart = (place: HTMLElement) => init(place, 'td')
