import type { CloudFunction } from './CloudFunction'
import { geminiProxy } from './geminiProxy'
import { syncWatchProgress } from './syncWatchProgress'

/** The functions that devices can call by name. */
export const functions: Record<string, CloudFunction> = { geminiProxy, syncWatchProgress }
