/**
 * Stores with a person's data are emptied when another person signs in or the view changes. Each
 * store registers its reset function.
 */
const resets = new Set<() => void>()

export const registerReset = (reset: () => void) => void resets.add(reset)

export const resetStores = () => resets.forEach((reset) => reset())
