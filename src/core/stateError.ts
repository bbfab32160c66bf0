/** Something was asked at the wrong moment or got an answer that makes no sense. Its text begins with "Bad state: ". */
export class StateError extends Error {
  override name = 'Bad state'
}
