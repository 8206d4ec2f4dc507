/**
 * The reset functions of all stores with a person's data. They run when the signed-in person
 * changes, and when the user starts or stops viewing the client as somebody else.
 */
const resets = new Set<() => void>()

export const registerReset = (reset: () => void) => void resets.add(reset)

export const resetStores = () => resets.forEach((reset) => reset())
