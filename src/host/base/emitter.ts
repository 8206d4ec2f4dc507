/** One kind of news. Whoever asks for it hears it from then on, in the order of their asking. */
export function createEmitter<Payload = void>() {
  const listeners: ((payload: Payload) => void)[] = []

  return Object.freeze({
    on: (listener: (payload: Payload) => void) => void listeners.push(listener),
    emit(payload: Payload) {
      for (const listener of listeners) listener(payload)
    },
  })
}
