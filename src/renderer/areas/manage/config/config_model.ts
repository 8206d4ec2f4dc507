import { computed, reactive, shallowReactive } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/models/load'
import { readAnswer } from '../../../base/models/loaded'
import { saveRows } from '../../../base/models/save_rows'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { withUnreadable } from '../../../base/requests/status_text'
import { askFor, holdsRole } from '../shared/account_roles'
import { failureOf, shortTime } from '../shared/manage_words'
import { configOf, MISSING } from './config_items'

export interface ConfigDeps extends Pick<ScreenMeans, 'person' | 'now' | 'toast' | 'saveCsv'> {
  readonly ask: () => Promise<ApiResult>
}

const words = withUnreadable(failureOf('配置快照'), '数据服务返回不完整，请刷新')

export function createConfig({ person, now, ask, ...means }: ConfigDeps) {
  const state = shallowReactive({ keyword: '' })
  const mayLook = computed(() => holdsRole(person(), 'platform_admin', 'hq'))

  const config = createLoad({
    scope: () => mayLook.value,
    ask: () => askFor(mayLook.value, async () => readAnswer(await ask(), configOf, words)),
  })
  const items = computed(() => config.state.data?.items ?? [])

  return reactive({
    state,
    config,
    mayLook,
    items,
    changes: computed(() => config.state.data?.changes ?? []),
    shown: computed(() =>
      items.value.filter(({ label, value, source }) =>
        `${label}${value}${source ?? ''}`.includes(state.keyword.trim()),
      ),
    ),
    /** All of them, whatever one searches for. */
    exportItems() {
      saveRows(means, {
        name: `配置快照_${shanghaiDate(0, now())}`,
        rows: items.value,
        lacks: config.state.text,
        columns: [
          ['配置项', ({ label }) => label],
          ['当前值', ({ value }) => value],
          ['来源', ({ source }) => source],
          ['最后修改', ({ at }) => shortTime(at)],
        ],
      })
    },
    hasValues: computed(() => items.value.some(({ value }) => value !== MISSING)),
  })
}
