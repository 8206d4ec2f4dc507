/**
 * What the page keeps for one person is emptied before the next one, or the next view, takes over.
 * Each store registers how, beside itself.
 */
const resets = new Set<() => void>()

export const registerReset = (reset: () => void) => void resets.add(reset)

export const resetStores = () => resets.forEach((reset) => reset())
