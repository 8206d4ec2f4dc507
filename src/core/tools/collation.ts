const collator = new Intl.Collator('zh-CN')

/** The order in which Chinese readers expect names. */
export const compareChinese = (a: string, b: string): number => collator.compare(a, b)

/** The plain order of codes, days and clocks. */
export const compareTexts = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0)
