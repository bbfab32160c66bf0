/** Something was requested in the wrong state. As a string, the error reads "Bad state: Engine disposed". */
export class StateError extends Error {
  override name = 'Bad state'
}
