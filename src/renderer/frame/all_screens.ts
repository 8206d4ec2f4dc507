/** All screens of the client, gathered from the `screens.ts` of each area. */
import { defineAsyncComponent } from 'vue'
import type { Component } from 'vue'
import { own } from '../../core/tools/readers'
import type { Screens } from '../routes/catalog'

const areas = import.meta.glob<Screens>('../areas/*/screens.ts', { eager: true, import: 'screens' })

/** A screen is loaded when it is first shown, and kept. */
const SCREENS: Readonly<Record<string, Component>> = Object.fromEntries(
  Object.values(areas).flatMap((screens) =>
    Object.entries(screens).map(([file, load]) => [file, defineAsyncComponent(load)]),
  ),
)

export const placeholderPage = defineAsyncComponent(() => import('./placeholder_page.vue'))

/** The screen of a catalog entry's `file`; null while there is none. */
export const pageOf = (file: string): Component | null => own(SCREENS, file) ?? null
