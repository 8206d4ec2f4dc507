/** Colours for charts, which can't use the CSS variables of theme.css. */
export const TD_COLORS = Object.freeze({
  good: '#00a870',
  warn: '#ed7b2f',
  info: '#0052d9',
  ink2: '#4e5969',
  ink3: '#86909c',
  line: '#e7e9ec',
  grid: '#eef0f3',
})
