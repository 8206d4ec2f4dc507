/** All screens of the client, gathered from the `screens.ts` of each area. */
import { defineAsyncComponent } from 'vue'
import type { Component } from 'vue'
import { own } from '../../core/tools/readers'
import type { Screens } from '../routes/catalog'

const areas = import.meta.glob<Screens>('../areas/*/screens.ts', { eager: true, import: 'screens' })
const LOADS: Screens = Object.assign({}, ...Object.values(areas))

/** A screen is loaded when it is first shown, and kept. */
const SCREENS: Readonly<Record<string, Component>> = Object.fromEntries(
  Object.entries(LOADS).map(([file, load]) => [file, defineAsyncComponent(load)]),
)

/** Loads a screen that will be shown in a moment. */
export const expectPage = (file: string) => void own(LOADS, file)?.()

export const placeholderPage = defineAsyncComponent(() => import('./placeholder_page.vue'))

/** The screen of a catalog entry's `file`; null while there is none. */
export const pageOf = (file: string): Component | null => own(SCREENS, file) ?? null
