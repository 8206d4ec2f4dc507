import { shallowRef } from 'vue'

/** Only what one writes in has a caret. */
const isField = (target: unknown) =>
  typeof (target as Partial<HTMLInputElement> | null)?.selectionStart === 'number'

const typing = shallowRef(false)

/** Whether somebody types in this window. What comes by itself waits: it would take the next words. */
export const isTyping = () => typing.value

/**
 * For the root of a window. Typing ends when the keys go to something that is no field, or to another
 * window. Who goes there by a press, or by Tab to press it, does that first: what came earlier would lie
 * between them and their button.
 */
export function trackTyping() {
  let isPressing = false

  function judge(holder: unknown) {
    if (!isPressing && !isField(holder)) typing.value = false
  }
  function onInput({ isTrusted, target }: Event) {
    if (isTrusted && isField(target)) typing.value = true
  }
  const onPressed = () =>
    setTimeout(() => {
      isPressing = false
      judge(document.activeElement)
    })

  addEventListener('input', onInput, true)
  addEventListener('focusout', ({ relatedTarget }) => judge(relatedTarget), true)
  addEventListener('pointerdown', () => (isPressing = true), true)
  addEventListener('keydown', ({ key }) => (isPressing = key === 'Tab'), true)
  addEventListener('keyup', () => (isPressing = false), true)
  for (const name of ['pointerup', 'click']) addEventListener(name, onPressed, true)
}
