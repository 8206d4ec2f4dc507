import { effectScope, onScopeDispose, shallowRef, watch } from 'vue'

/**
 * Makes a model for the one thing that is open, such as a row in its drawer, and ends all that
 * belongs to it with the next one: no late answer gets in its way. The key says what is open, null
 * that nothing is; the last model then stays, so that a drawer can show it while it closes.
 *
 *     const opened = useOpened(
 *       () => props.taskId,
 *       (id) => createTeamTask(id, deps),
 *     )
 */
export function useOpened<Key extends string | number, Model>(
  key: () => Key | null,
  create: (key: Key) => Model,
) {
  const opened = shallowRef<Model | null>(null)
  let scope = effectScope()
  watch(
    key,
    (now) => {
      scope.stop()
      scope = effectScope()
      if (now !== null) opened.value = scope.run(() => create(now)) ?? null
    },
    { immediate: true },
  )
  onScopeDispose(() => scope.stop())
  return opened
}
