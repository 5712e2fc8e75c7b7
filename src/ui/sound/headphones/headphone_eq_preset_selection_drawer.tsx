/*
 * Lets the user walk from a maker to a model to one of its presets, or search, and applies the
 * preset that is tapped. The finder holds the phase, the search text and the lists, while the
 * loader supplies the database and the reason when there is none. Both are listened to in one
 * place, which redraws the header, path, search field and choices from the current phase. Taps
 * call the finder, the phase changes, and the matching view appears. Picking a preset hands it to
 * the core and closes the drawer.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { AnimatedContentSwapper, CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import {
  PrimaryDrawer,
  PrimaryDrawerCloseButton,
} from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { TarnOpenHeadphonesDatabaseBrowser } from '#src/dsp/headphones/open_headphones_database_browser.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Product, Vendor } from '#src/records/sound/headphone_presets.ts'
import { RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { appUiConfigurationOf } from '#src/ui/layout/app_ui_configuration.ts'
import { SearchEditBox } from '#src/ui/lists/search_edit_boxes.tsx'
import { PathIndicator, type PathIndicatorComponent } from '#src/ui/objects/folders/folder_path.tsx'
import { NoContentIndicator } from '#src/ui/pages/page_messages.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { screenKey, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyGrid, LazyList } from '#toolkit/views/lazy_list.tsx'
import { Pager } from '#toolkit/views/pager.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import type { DspSettingsTextSize } from '../drawers/dsp_settings_drawer_parts.tsx'
import { type ChosenHeadphones, chooseHeadphones, type HeadphoneEqCore } from './chosen_headphones.ts'
import type { HeadphoneDatabaseLoader } from './headphone_database_loader.ts'
import { HeadphonePresetFinder } from './headphone_preset_finder.ts'
import {
  DspHeadphoneEqualizerRow,
  DspHeadphoneModelRow,
  DspHeadphoneProductRow,
  DspHeadphoneVendorTile,
} from './headphone_rows.tsx'

/**
 * Called from here on without the class in front, so neither function may rely on `this`.
 */
const { getProductLineArtPng, getVendorLogoUrl } = TarnOpenHeadphonesDatabaseBrowser

/** Finds headphones, and one of the presets for them. */
export const DspHeadphoneEqPresetSelectionDrawer = {
  /** Begins with the presets of these headphones, if there are any. */
  async show(
    context: ViewContext,
    core: HeadphoneEqCore,
    loader: HeadphoneDatabaseLoader,
    chosen?: ChosenHeadphones,
  ): Promise<void> {
    // Read once, when the drawer opens: the text size and the height stay as they are if the
    // window changes afterwards.
    const { isWideScreen } = appUiConfigurationOf(context)
    const { height = 844 } = context.read(screenKey)?.window.value ?? {}
    // A wide screen keeps 64 free, so a window of 844 gives a fraction of about 0.92. The same
    // fraction serves as the initial and the largest height, so the drawer opens as high as it can
    // get.
    const heightFraction = isWideScreen ? 1 - 64 / height : 1
    const drawer = new PrimaryDrawer(
      route => (
        <UiLogPoint pageName="DspHeadphoneEqPresetSelectionDrawer">
          <Selection
            core={core}
            loader={loader}
            chosen={chosen}
            textSize={isWideScreen ? 'large' : 'standard'}
            close={() => route.close()}
          />
        </UiLogPoint>
      ),
      {
        isDismissibleWhileAnimating: false,
        useCloseButton: !isWideScreen,
        closeButtonAutomationId: 'drawer_close',
        useSafeArea: false,
        useFadeRegion: false,
        initialFractionHeight: heightFraction,
        maxHeightFraction: heightFraction,
      },
    )
    await drawer.show(context)
  },
}

interface SelectionProps {
  core: HeadphoneEqCore
  loader: HeadphoneDatabaseLoader
  /**
   * Sets where the finder begins and which preset is marked as selected. Fixed for as long as the
   * drawer is open.
   */
  chosen: ChosenHeadphones | undefined
  textSize: DspSettingsTextSize
  close: () => void
}

/**
 * Adds the one finder that all parts share, so that a tap in any of them moves the whole drawer.
 */
interface PartProps extends SelectionProps {
  finder: HeadphonePresetFinder
}

const insetOf = (textSize: DspSettingsTextSize) => (textSize === 'large' ? 32 : 16)

function Selection(props: SelectionProps) {
  const { loader, chosen } = props
  // Made once, for the first render, so a later `chosen` would not move it. It can be made before
  // anything has loaded, because the loader keeps the same browser all along and only the database
  // inside it changes.
  const [finder] = useState(() => new HeadphonePresetFinder(loader.browser, chosen))
  // Only the finder ends with this drawer. The loader was handed in by whoever opened it and goes
  // on being used there.
  useEffect(() => () => finder.dispose(), [finder])
  useListenable(finder)
  // Also what brings a change of connection to the screen: `isOnline` is merely read while
  // rendering, and the loader notifies after coming online even if it already has a database.
  useListenable(loader)
  const part = { ...props, finder }
  const { phase } = finder
  return (
    <View style={{ flex: 1 }}>
      <Header {...part} />
      {(phase === 'product' || phase === 'equalizer') && <Path {...part} />}
      {phase !== 'equalizer' && loader.isOnline && <SearchField {...part} />}
      <View style={{ flex: 1, minHeight: 0 }}>
        <Choices {...part} />
      </View>
    </View>
  )
}

/**
 * In the standard size the drawer draws its own close button, and the end padding of 56 keeps the
 * title clear of it. In the large size that button is switched off, so the header brings one, with
 * the same automation id.
 */
function Header({ textSize, close }: PartProps) {
  const s = useS()
  const inset = { paddingHorizontal: insetOf(textSize), paddingTop: 16, paddingBottom: 18 }
  if (textSize === 'standard')
    return (
      <View style={[inset, { paddingEnd: 56 }]}>
        <BodyText bodyTextType="bodyText2" highlightValue accessibilityRole="header">
          {s.selectHeadphonePreset}
        </BodyText>
      </View>
    )
  return (
    <View style={[inset, { flexDirection: 'row', alignItems: 'center' }]}>
      <HeadingText headingType="heading2" style={{ flex: 1 }}>
        {s.selectHeadphonePreset}
      </HeadingText>
      <PrimaryDrawerCloseButton size={40} automationId="drawer_close" onTap={close} />
    </View>
  )
}

function Path({ finder, textSize }: PartProps) {
  const s = useS()
  const { phase, vendor } = finder
  const isLarge = textSize === 'large'
  // Handed over as a bare function, like the finder's search and reset below, so these must stay
  // bound to the finder.
  const components: PathIndicatorComponent[] = [{ text: s.allManufacturers, onTap: finder.showVendors }]
  // The last step of the path is where the user already is, so it gets no tap. Among the presets
  // of a model the maker becomes a way back to its models; among the models it is plain text.
  if (vendor) {
    const onTap = phase === 'equalizer' ? () => finder.openVendor(vendor) : undefined
    components.push({ text: vendor.name, onTap })
  }
  return (
    <View style={{ paddingHorizontal: insetOf(textSize), paddingBottom: 8 }}>
      <PathIndicator
        components={components}
        bodyTextType={isLarge ? 'bodyText1' : undefined}
        verticalPadding={8}
        automationId="dsp_headphone_path"
      />
    </View>
  )
}

/**
 * The text lives in the finder's controller and not in this field, so it is not lost when the
 * field goes away in the preset phase or while offline. In the product phase the hint speaks of
 * models only, as the maker is settled by then.
 */
function SearchField({ finder, textSize }: PartProps) {
  const s = useS()
  const isLarge = textSize === 'large'
  return (
    <View style={{ paddingHorizontal: insetOf(textSize), paddingBottom: isLarge ? 20 : 16 }}>
      <SearchEditBox
        editingController={finder.textController}
        hintText={finder.phase === 'product' ? s.searchByModelName : s.searchByModelNameOrManufacturer}
        largeStyle={isLarge}
        minHeightOverride={isLarge ? 64 : undefined}
        onChanged={finder.search}
        automationId="dsp_headphone_search"
        clearButtonAutomationId="dsp_headphone_search_clear"
      />
    </View>
  )
}

/** What there is to choose from, or why there is nothing. */
function Choices(props: PartProps) {
  // The order of the checks matters. Being offline comes first and hides even a database that has
  // been loaded; it also leaves an "offline" error in the loader, which would otherwise be
  // reported as a failed load.
  const { loader, finder } = props
  const s = useS()
  if (!loader.isOnline)
    return <Message image="noConnectionIcon" text={s.goOnlineToBrowseTheTarnOpenHeadphoneDatabase} />
  // A load that is under way takes precedence over an error, so trying again shows the indicator
  // below.
  if (loader.error !== undefined && !loader.isLoading)
    return <Message image="noConnectionIcon" text={s.failedToLoadTarnOpenHeadphonesDatabase} />
  // Starting a load empties the browser, so changing the repository also ends up here until the
  // new database arrives.
  if (!loader.browser.database)
    return (
      <View style={{ alignItems: 'center', padding: 16 }}>
        <RoundLoadingIndicator />
      </View>
    )
  // Models and presets share one component and thereby one key. Going from 'product' to
  // 'equalizer' therefore causes no cross-fade: the component stays mounted and its pager turns
  // the page. The other changes of phase swap the key and fade.
  const views = { vendor: Vendors, search: SearchResults, product: Presets, equalizer: Presets }
  const Shown = views[finder.phase]
  return (
    <CrossFadeSwitcher rate="slow" passesConstraintsThrough style={{ flex: 1 }}>
      <Shown key={Shown.name} {...props} />
    </CrossFadeSwitcher>
  )
}

/**
 * `isFaint` shrinks the image to 32 and pales the text; the image keeps the title colour either
 * way.
 */
function Message({ image, text, isFaint }: { image: TarnImageName; text: string; isFaint?: boolean }) {
  const color = useThemeColor(colorIds.title) ?? '#808080'
  return (
    <View style={{ alignItems: 'center', paddingTop: 32, gap: 16 }}>
      <TarnImage image={image} style={[{ color }, isFaint && { width: 32, height: 32 }]} />
      <BodyText
        bodyTextType="bodyText1"
        alignment="center"
        colorId={isFaint ? colorIds.tertiaryText : colorIds.title}
        style={{ marginHorizontal: 52 }}
      >
        {text}
      </BodyText>
    </View>
  )
}

interface ListProps {
  textSize: DspSettingsTextSize
  automationId?: string
  children: ReactNode
}

/**
 * Gives the lazy lists and grids inside it their scrolling, their side padding and the hiding of
 * the keyboard on a drag.
 */
function List({ textSize, automationId, children }: ListProps) {
  return (
    <ScrollView
      testID={automationId}
      keyboardDismissMode="on-drag"
      style={{ flex: 1 }}
      contentContainerStyle={{ paddingHorizontal: insetOf(textSize), paddingBottom: 32 }}
    >
      {children}
    </ScrollView>
  )
}

function Vendors({ finder, loader, textSize }: PartProps) {
  const { vendors } = finder
  const isLarge = textSize === 'large'
  const spacing = isLarge ? 16 : 8
  return (
    <View testID="dsp_headphone_vendor_selection" style={{ flex: 1 }}>
      <View testID="VendorSelection" style={{ flex: 1 }}>
        <List textSize={textSize} automationId="dsp_headphone_vendor_grid">
          <LazyGrid
            count={vendors.length}
            columns={isLarge ? 4 : 3}
            gap={spacing}
            columnGap={spacing}
            ratio={1}
            render={index => {
              // The count is the length of this same array, so the index is within it; the other
              // lists here rely on the same.
              const vendor = vendors[index]!
              return (
                <DspHeadphoneVendorTile
                  key={vendor.id}
                  vendor={vendor}
                  logoUrl={getVendorLogoUrl(loader.repositoryUrl, vendor)}
                  onTap={() => finder.openVendor(vendor)}
                  automationId="dsp_headphone_vendor_tile"
                />
              )
            }}
          />
        </List>
      </View>
    </View>
  )
}

interface ModelProps extends PartProps {
  vendor: Vendor
  product: Product
}

/**
 * Picture addresses are built from the repository in use, so another repository brings its own
 * drawings. The maker is passed along with the model because a tap in the search results skips the
 * maker's page, and the presets need both.
 */
const Model = ({ finder, loader, vendor, product, textSize }: ModelProps) => (
  <DspHeadphoneModelRow
    product={product}
    lineArtUrl={getProductLineArtPng(loader.repositoryUrl, product)}
    presetCount={loader.browser.productEqualizerCount(product.id)}
    onTap={() => finder.openProduct(vendor, product)}
    automationId="dsp_headphone_model_row"
    textSize={textSize}
  />
)

/**
 * Serves the search over everything as well as the one within a maker. The reset acts on the
 * finder, whose text the message quotes.
 */
function NoMatches({ finder }: PartProps) {
  const s = useS()
  return (
    <NoContentIndicator
      icon={<Icon name="searchSelected" size={32} />}
      message={s.noMatchesForText(finder.searchText)}
      actionLabel={s.reset}
      action={finder.resetSearch}
      actionAutomationId="dsp_headphone_search_reset"
    />
  )
}

/**
 * One lazy row is a maker with all its matching models, so the models of a maker are built
 * together. Tapping the maker's name opens the full list of models instead of a single one.
 */
function SearchResults(props: PartProps) {
  const { finder, textSize } = props
  const { searchResults } = finder
  if (searchResults.length === 0) return <NoMatches {...props} />
  return (
    <List textSize={textSize}>
      <LazyList
        count={searchResults.length}
        render={index => {
          // The text size below comes after the spread props and overrides them: rows in the
          // results are standard even in a large drawer, while the list around them keeps the
          // large inset of 32.
          const { vendor, products } = searchResults[index]!
          return (
            <View key={vendor.id} style={{ gap: 16, paddingTop: 16 }}>
              <InteractionScaler
                automationId="dsp_headphone_search_vendor"
                onTap={() => finder.openVendor(vendor)}
                style={{ alignSelf: 'flex-start' }}
              >
                <BodyText bodyTextType="bodyText1" highlightValue>
                  {vendor.name}
                </BodyText>
              </InteractionScaler>
              {products.map(product => (
                <Model key={product.id} {...props} vendor={vendor} product={product} textSize="standard" />
              ))}
            </View>
          )
        }}
      />
    </List>
  )
}

/** The models of a maker, and behind them the presets for one of them. */
const Presets = (props: PartProps) => (
  <Pager
    count={props.finder.product ? 2 : 1}
    page={props.finder.phase === 'equalizer' ? 1 : 0}
    scrollEnabled={false}
    render={index =>
      index === 0 ? <Models key="models" {...props} /> : <Equalizers key="presets" {...props} />
    }
    style={{ flex: 1 }}
  />
)

/**
 * The first page of the pager, which stays in place behind the presets. Without a maker it draws
 * nothing.
 */
function Models(props: PartProps) {
  const { finder, textSize } = props
  // An unknown window counts as 0 wide and so gets a single column. Two columns begin at 900, and
  // only in the large size.
  const { width = 0 } = useWindow() ?? {}
  const { vendor, products } = finder
  if (!vendor) return undefined
  if (products.length === 0) return <NoMatches {...props} />
  const model = (index: number) => {
    const product = products[index]!
    return <Model key={product.id} {...props} vendor={vendor} product={product} />
  }
  // The row extents, 110 in the grid and 78 in the list, are given in advance and have to fit what
  // the model row draws at that text size.
  return (
    <List textSize={textSize}>
      {textSize === 'large' ? (
        <LazyGrid
          count={products.length}
          columns={width < 900 ? 1 : 2}
          gap={16}
          columnGap={16}
          rowExtent={110}
          render={model}
        />
      ) : (
        <LazyList count={products.length} gap={16} rowExtent={78} render={model} />
      )}
    </List>
  )
}

/**
 * The second page, present as long as the finder has a product. It can thus still be drawn when
 * the phase is back at 'product', and the row with the model is left out then.
 */
function Equalizers({ core, loader, finder, chosen, textSize, close }: PartProps) {
  const s = useS()
  const { vendor, product, equalizers, phase } = finder
  if (!vendor || !product) return undefined
  // A model can be opened even if it has no presets, so an empty list is an ordinary case and gets
  // its own message.
  if (equalizers.length === 0)
    return <Message image="headphonesIcon" text={s.noPresetsFoundForThisHeadphoneModel} isFaint />
  return (
    <List textSize={textSize}>
      <AnimatedContentSwapper alignment="fill">
        {phase === 'equalizer' && (
          <DspHeadphoneProductRow
            vendor={vendor}
            product={product}
            lineArtUrl={getProductLineArtPng(loader.repositoryUrl, product)}
            subtitle={s.xPresets(equalizers.length)}
            textSize={textSize}
          />
        )}
      </AnimatedContentSwapper>
      <LazyList
        count={equalizers.length}
        gap={16}
        render={index => {
          const equalizer = equalizers[index]!
          // Compared by id, since a stored preset need not be the same object as the one in the
          // database. With nothing chosen the right side is undefined and no row is marked.
          const isSelected = equalizer.id === chosen?.equalizer?.id
          return (
            <DspHeadphoneEqualizerRow
              key={equalizer.id}
              equalizer={equalizer}
              isSelected={isSelected}
              actionText={isSelected && textSize === 'large' ? s.selected : s.select}
              onAction={() => {
                // The preset goes out together with its maker and model, and the drawer closes
                // right after. That is why the mark above never has to move while the drawer is
                // open.
                chooseHeadphones(core, loader, { vendor, product, equalizer })
                close()
              }}
              automationId="dsp_headphone_eq_preset_row"
              textSize={textSize}
            />
          )
        }}
      />
    </List>
  )
}
