import { vi } from 'vitest'

// The files of one worker share what they import. Each one begins with stores that nobody touched.
vi.resetModules()
