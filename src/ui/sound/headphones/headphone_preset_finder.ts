import { ChangeNotifier } from '#common/change_notifier.ts'
import { SortKey } from '#common/sort_key.ts'
import { TextFilter } from '#common/text_filter.ts'
import type {
  TarnOpenHeadphonesDatabaseBrowser,
  VendorProducts,
} from '#src/dsp/headphones/open_headphones_database_browser.ts'
import type { Equalizer, Product, Vendor } from '#src/records/sound/headphone_presets.ts'
import { TextController } from '#toolkit/views/text_input.tsx'
import type { ChosenHeadphones } from './chosen_headphones.ts'

/** Makers, the models of one of them, the presets for a model; or models of all makers by what is typed. */
export type SelectionPhase = 'vendor' | 'product' | 'equalizer' | 'search'

const nameOf = ({ name }: Vendor | Product) => name

/** Where somebody is who looks for a preset, and what there is to choose from. */
export class HeadphonePresetFinder extends ChangeNotifier {
  readonly textController = new TextController()
  readonly #browser: TarnOpenHeadphonesDatabaseBrowser
  #phase: SelectionPhase
  #vendor: Vendor | undefined
  #product: Product | undefined
  #searchText = ''

  constructor(browser: TarnOpenHeadphonesDatabaseBrowser, { vendor, product }: ChosenHeadphones = {}) {
    super()
    this.#browser = browser
    this.#vendor = vendor
    this.#product = product
    this.#phase = product ? 'equalizer' : 'vendor'
  }

  get phase(): SelectionPhase {
    return this.#phase
  }

  get vendor(): Vendor | undefined {
    return this.#vendor
  }

  get product(): Product | undefined {
    return this.#product
  }

  get searchText(): string {
    return this.#searchText
  }

  // — Ways —

  showVendors = (): void => {
    this.#vendor = undefined
    this.#product = undefined
    this.#go('vendor', '')
  }

  openVendor(vendor: Vendor): void {
    this.#vendor = vendor
    this.#product = undefined
    this.#go('product', '')
  }

  openProduct(vendor: Vendor, product: Product): void {
    this.#vendor = vendor
    this.#product = product
    this.#go('equalizer')
  }

  /** Among the models of a maker it only leaves some of them out. */
  search = (text: string): void => {
    if (text === this.#searchText) return
    this.#searchText = text
    if (this.#phase !== 'product') this.#phase = text === '' ? 'vendor' : 'search'
    this.notifyListeners()
  }

  resetSearch = (): void => this.#go(this.#phase === 'search' ? 'vendor' : this.#phase, '')

  #go(phase: SelectionPhase, searchText = this.#searchText): void {
    this.#phase = phase
    this.#searchText = searchText
    if (this.textController.text !== searchText) this.textController.text = searchText
    this.notifyListeners()
  }

  // — What there is —

  /** Those with the most presets first. */
  get vendors(): Vendor[] {
    const { browseVendors, vendorEqualizerCount } = this.#browser
    return SortKey.sorted(browseVendors(), nameOf).sort(
      (one, other) => vendorEqualizerCount(other.id) - vendorEqualizerCount(one.id),
    )
  }

  /** Of the maker, as far as they match what is typed. */
  get products(): Product[] {
    if (!this.#vendor) return []
    const filter = new TextFilter(this.#searchText)
    const products = this.#browser.browseProductsByVendorId(this.#vendor.id)
    return SortKey.sorted(
      products.filter(({ name }) => filter.matches(name)),
      nameOf,
    )
  }

  get equalizers(): readonly Equalizer[] {
    return this.#product ? this.#browser.browseEqualizersForProductId(this.#product.id) : []
  }

  /** Makers whose name is like the text come first. */
  get searchResults(): VendorProducts[] {
    const filter = new TextFilter(this.#searchText)
    const found = this.#browser.filterVendorProducts((vendor, product) =>
      filter.matches(`${vendor.name} ${product.name}`),
    )
    const text = this.#searchText.toLowerCase()
    const likeness = ({ vendor }: VendorProducts) => {
      const name = vendor.name.toLowerCase()
      if (name === text) return 0
      if (name.startsWith(text)) return 1
      return name.includes(text) ? 2 : 3
    }
    return SortKey.sorted(found, ({ vendor }) => vendor.name)
      .sort((one, other) => likeness(one) - likeness(other))
      .map(({ vendor, products }) => ({ vendor, products: SortKey.sorted(products, nameOf) }))
  }
}
