/** Something was requested at the wrong moment, or the answer makes no sense. The message begins with "Bad state: ". */
export class StateError extends Error {
  override name = 'Bad state'
}
