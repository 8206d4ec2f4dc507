const collator = new Intl.Collator('zh-CN')

/** The order in which Chinese readers expect names. */
export const compareChinese = (a: string, b: string): number => collator.compare(a, b)

const numbered = new Intl.Collator('zh-CN', { numeric: true })

/** The same, but for digits, which count as numbers: 第 2 行 before 第 10 行. */
export const compareNumbered = (a: string, b: string): number => numbered.compare(a, b)

/** The plain order of codes, days and clocks. */
export const compareTexts = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0)
