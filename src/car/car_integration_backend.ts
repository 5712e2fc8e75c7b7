/** The application's side of one kind of car, for as long as such a car may ask something. */
export interface CarIntegrationBackend {
  init(): void | Promise<void>
  dispose(): void
}
