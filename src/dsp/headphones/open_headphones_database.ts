/*
 * Holds the vendors, products and presets of a repository with the lookups made from them. The
 * constructor builds all maps and counts in one go, so later questions need no search through the
 * lists. Presets are kept as one JSON text per product and are parsed again at each request.
 */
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

/**
 * Where an id occurs twice, the later object wins.
 */
const byId = <T extends { readonly id: string }>(objects: readonly T[]) =>
  new Map(objects.map(object => [object.id, object]))

/**
 * All headphone presets of a repository, in the order of its file. It is made in one thread and used in another; so that it
 * arrives there at once, however large it is, the presets of a product stay packed until somebody asks for them.
 */
export class TarnOpenHeadphonesDatabase {
  readonly vendors: readonly Vendor[]
  readonly products: readonly Product[]
  readonly vendorsById: ReadonlyMap<string, Vendor>
  readonly productsById: ReadonlyMap<string, Product>
  readonly productsByVendorId: ReadonlyMap<string, readonly Product[]>
  readonly equalizerCount: number
  readonly equalizerCountByProductId: ReadonlyMap<string, number>
  readonly equalizerCountByVendorId: ReadonlyMap<string, number>
  readonly packedEqualizersByProductId: ReadonlyMap<string, string>
  readonly productIdsByEqualizerId: ReadonlyMap<string, string>

  constructor(vendors: readonly Vendor[], products: readonly Product[], equalizers: readonly Equalizer[]) {
    this.vendors = vendors
    this.products = products
    this.vendorsById = byId(vendors)
    this.productsById = byId(products)
    this.productsByVendorId = groupedBy(products, ({ vendorId }) => vendorId)
    const equalizersByProductId = groupedBy(equalizers, ({ productId }) => productId)
    const packed = new Map<string, string>()
    for (const [id, group] of equalizersByProductId) packed.set(id, JSON.stringify(group))
    this.packedEqualizersByProductId = packed
    // Leads from a preset to the text it is packed in, so that finding one preset means unpacking
    // a single product. A repeated id leads to the product of its last occurrence.
    this.productIdsByEqualizerId = new Map(equalizers.map(({ id, productId }) => [id, productId]))
    this.equalizerCount = equalizers.length
    const ofProducts = new Map<string, number>()
    const ofVendors = new Map<string, number>()
    // Goes by products, so that one without presets gets a 0. If vendor b has product 1 with one
    // preset and product 3 with none, b gets 1 + 0 = 1. Presets of an unlisted product count in
    // the total only.
    for (const { id, vendorId } of products) {
      const count = equalizersByProductId.get(id)?.length ?? 0
      ofProducts.set(id, count)
      ofVendors.set(vendorId, (ofVendors.get(vendorId) ?? 0) + count)
    }
    this.equalizerCountByProductId = ofProducts
    this.equalizerCountByVendorId = ofVendors
  }

  /**
   * Each call returns new objects, so two results can't be compared by identity. An unknown
   * product gives an empty list.
   */
  equalizersOf(productId: string): readonly Equalizer[] {
    return JSON.parse(this.packedEqualizersByProductId.get(productId) ?? '[]')
  }
}

// Must stand below the class, which can't be used before its declaration has run.
registerRecords(import.meta.url, TarnOpenHeadphonesDatabase)
