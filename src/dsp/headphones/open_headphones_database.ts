import { registerRecords } from '#platform/threads/codec.ts'
import type { Equalizer, Product, Vendor } from '#src/records/sound/headphone_presets.ts'

function groupedBy<T>(objects: readonly T[], idOf: (object: T) => string): Map<string, T[]> {
  const groups = new Map<string, T[]>()
  for (const object of objects) {
    const id = idOf(object)
    const group = groups.get(id)
    if (group) group.push(object)
    else groups.set(id, [object])
  }
  return groups
}

const byId = <T extends { readonly id: string }>(objects: readonly T[]) =>
  new Map(objects.map(object => [object.id, object]))

/** All headphone presets of a repository, in the order of its file. It travels between threads. */
export class TarnOpenHeadphonesDatabase {
  readonly vendors: readonly Vendor[]
  readonly products: readonly Product[]
  readonly equalizers: readonly Equalizer[]
  readonly vendorsById: ReadonlyMap<string, Vendor>
  readonly productsById: ReadonlyMap<string, Product>
  readonly equalizersById: ReadonlyMap<string, Equalizer>
  readonly productsByVendorId: ReadonlyMap<string, readonly Product[]>
  readonly equalizersByProductId: ReadonlyMap<string, readonly Equalizer[]>
  readonly equalizerCountByVendorId: ReadonlyMap<string, number>

  constructor(vendors: readonly Vendor[], products: readonly Product[], equalizers: readonly Equalizer[]) {
    this.vendors = vendors
    this.products = products
    this.equalizers = equalizers
    this.vendorsById = byId(vendors)
    this.productsById = byId(products)
    this.equalizersById = byId(equalizers)
    this.productsByVendorId = groupedBy(products, ({ vendorId }) => vendorId)
    this.equalizersByProductId = groupedBy(equalizers, ({ productId }) => productId)
    const counts = new Map<string, number>()
    for (const { id, vendorId } of products) {
      const count = this.equalizersByProductId.get(id)?.length ?? 0
      counts.set(vendorId, (counts.get(vendorId) ?? 0) + count)
    }
    this.equalizerCountByVendorId = counts
  }
}

registerRecords(import.meta.url, TarnOpenHeadphonesDatabase)
