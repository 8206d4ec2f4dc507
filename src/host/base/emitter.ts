/** An event. Its listeners are called in the order in which they subscribed. */
export function createEmitter<Payload = void>() {
  const listeners: ((payload: Payload) => void)[] = []

  return Object.freeze({
    on: (listener: (payload: Payload) => void) => void listeners.push(listener),
    emit(payload: Payload) {
      for (const listener of listeners) listener(payload)
    },
  })
}
