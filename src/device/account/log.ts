/*
 * Passes account messages to the program's log at debug level, marked "[Account]".
 */
import { log as programLog } from '../../core/log'
export function log(text: string) {
  programLog.debug(`[Account] ${text}`)
}
