import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { isAnswerRunning } from '../answer/ai_answer'
import type { V2Answer } from '../answer/ai_answer'

/**
 * The answer as it is drawn: once a frame while it grows, however many pieces arrive in between.
 * Its end is drawn at once, since a hidden window has no frames.
 */
export function useThrottledAnswer(answer: () => V2Answer, live: () => boolean) {
  const isRunning = computed(() => isAnswerRunning(answer(), live()))
  const drawn = shallowRef(answer())
  let frame = 0

  function draw() {
    cancelAnimationFrame(frame)
    frame = 0
    drawn.value = answer()
  }
  watch([answer, isRunning], () => {
    if (!isRunning.value) draw()
    else frame ||= requestAnimationFrame(draw)
  })
  onScopeDispose(() => cancelAnimationFrame(frame))
  return { drawn, isRunning }
}
