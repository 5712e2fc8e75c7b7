import type { CarKind } from '#common/car.ts'

/** The kind that the phone was told at its start, for those who want to try it. */
export const carKindAtStart = (): CarKind =>
  process.env['LUMO_CAR']?.toLowerCase() === 'carplay' ? 'carPlay' : 'androidAuto'
