/*
 * Loads the service's settings and their history for the roles allowed to see them, and offers
 * search and export. The permission decides whether a request is sent at all. Everything shown is
 * computed from that one load, so items and changes are empty until it succeeds. The search
 * narrows `shown` but leaves `items` whole.
 */
import { computed, reactive, shallowReactive } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { withMalformedText } from '../../../base/requests/status_text'
import { askFor, holdsRole } from '../shared/account_roles'
import { failureOf, shortTime } from '../shared/manage_texts'
import { configOf, MISSING } from './config_items'

export interface ConfigDeps extends Pick<ScreenDeps, 'person' | 'now' | 'toast' | 'saveCsv'> {
  readonly ask: () => Promise<ApiResult>
}

const failureText = withMalformedText(failureOf('配置快照'), '数据服务返回不完整，请刷新')

export function createConfig({ person, now, ask, ...deps }: ConfigDeps) {
  const state = shallowReactive({ keyword: '' })
  const mayView = computed(() => holdsRole(person(), 'platform_admin', 'hq'))

  // The permission is also the scope of the load, which ties the loaded data to it. Without the
  // permission `askFor` doesn't call the request.
  const config = createLoad({
    scope: () => mayView.value,
    ask: () => askFor(mayView.value, async () => readResponse(await ask(), configOf, failureText)),
  })
  // An empty list covers both no data yet and no settings, so a view that must tell them apart has
  // to look at the state of `config`.
  const items = computed(() => config.state.data?.items ?? [])

  return reactive({
    state,
    config,
    mayView,
    items,
    changes: computed(() => config.state.data?.changes ?? []),
    shown: computed(() =>
      items.value.filter(({ label, value, source }) =>
        `${label}${value}${source ?? ''}`.includes(state.keyword.trim()),
      ),
    ),
    /** Exports all settings, regardless of the search. */
    exportItems() {
      // Passes on the load's own message along with the rows, for the case that there is nothing
      // to export because loading failed.
      saveRows(deps, {
        name: `配置快照_${shanghaiDate(0, now())}`,
        rows: items.value,
        failureText: config.state.text,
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
