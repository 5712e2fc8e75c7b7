export interface Route {
  readonly name: string | undefined
}
export interface Navigator {
  pop(value?: unknown): void
}
