/*
 * Answers questions about a loaded headphone database by passing them to its maps. Lookups go
 * through one getter, which throws as long as no database has been assigned; unknown ids give
 * undefined, an empty list or 0 instead. The addresses of pictures are static, since they need
 * just the repository's address and the record.
 */
import type { Equalizer, Product, Vendor } from '#src/records/sound/headphone_presets.ts'
import type { TarnOpenHeadphonesDatabase } from './open_headphones_database.ts'
import { addressInRepository } from './repository_address.ts'

class TarnOpenHeadphonesDatabaseNotLoadedException extends Error {
  override name = 'TarnOpenHeadphonesDatabaseNotLoadedException'
}

export interface VendorProducts {
  readonly vendor: Vendor
  readonly products: readonly Product[]
}

/** Leads from the makers of headphones to their models and to the presets for these. */
export class TarnOpenHeadphonesDatabaseBrowser {
  /** None until it has been loaded. Everything but the addresses of pictures needs it. */
  database: TarnOpenHeadphonesDatabase | undefined

  get #loaded(): TarnOpenHeadphonesDatabase {
    if (!this.database) throw new TarnOpenHeadphonesDatabaseNotLoadedException()
    return this.database
  }

  /**
   * Arrow functions in fields keep their `this`, so they can be handed on as plain callbacks.
   */
  browseVendors = (): readonly Vendor[] => this.#loaded.vendors
  browseProductsByVendorId = (id: string): readonly Product[] => this.#loaded.productsByVendorId.get(id) ?? []
  /**
   * Unpacks the presets at each call; for their number alone, the counts below are cheaper.
   */
  browseEqualizersForProductId = (id: string): readonly Equalizer[] => this.#loaded.equalizersOf(id)
  getVendorById = (id: string): Vendor | undefined => this.#loaded.vendorsById.get(id)
  getProductById = (id: string): Product | undefined => this.#loaded.productsById.get(id)
  getEqualizerById = (id: string): Equalizer | undefined => {
    const productId = this.#loaded.productIdsByEqualizerId.get(id)
    // Searches from the end because the map above also keeps the last of equal ids. With x under
    // product 1 and later under product 2, the map leads to 2, and the last x there is the one it
    // stands for.
    return productId === undefined
      ? undefined
      : this.browseEqualizersForProductId(productId).findLast(equalizer => equalizer.id === id)
  }
  productEqualizerCount = (id: string): number => this.#loaded.equalizerCountByProductId.get(id) ?? 0
  /** Of all its models. */
  vendorEqualizerCount = (id: string): number => this.#loaded.equalizerCountByVendorId.get(id) ?? 0

  /** The products that pass, by their makers, in the order of the database. */
  filterVendorProducts(matches: (vendor: Vendor, product: Product) => boolean): VendorProducts[] {
    // A map keeps the order of insertion, so vendors stand in the order of their first passing
    // product: products of b, a, b give b with two, then a with one.
    const groups = new Map<string, { vendor: Vendor; products: Product[] }>()
    for (const product of this.#loaded.products) {
      const vendor = this.getVendorById(product.vendorId)
      // A product whose vendor isn't in the database is left out without asking the filter.
      if (!vendor || !matches(vendor, product)) continue
      const group = groups.get(vendor.id)
      if (group) group.products.push(product)
      else groups.set(vendor.id, { vendor, products: [product] })
    }
    return [...groups.values()]
  }

  static getVendorLogoUrl(repositoryUrl: string, { logo }: Vendor): string | undefined {
    // Undefined where the vendor has no logo or no address can be made of it, so callers need a
    // substitute picture.
    return logo === undefined ? undefined : addressInRepository(repositoryUrl, logo)?.href
  }

  static getProductLineArtPng(repositoryUrl: string, { lineArt96x64Png }: Product): string | undefined {
    return lineArt96x64Png === undefined
      ? undefined
      : addressInRepository(repositoryUrl, lineArt96x64Png)?.href
  }
}
