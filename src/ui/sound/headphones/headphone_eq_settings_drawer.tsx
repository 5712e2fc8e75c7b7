/*
 * Shows and switches the headphone correction of the selected sound preset, and leads to choosing
 * headphones or another repository. The body owns one loader, starts it on mounting, shares it
 * with its sections and the selection drawer, and disposes of it on leaving. What is drawn comes
 * from two sources: the settings of the selected preset, which work without any database, and the
 * loader's state. The switch writes into those settings and then announces the change.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { PrimaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { TokenizedStringStyler } from '#src/design_system/controls/texts/tokenized_string_styler.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { webLinks } from '#src/environment/web_links.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { Loggers } from '#src/logging/logging_category.ts'
import {
  type HeadphoneEqSettings,
  headphoneParametricEq,
  newDSPSettings,
  setEnabledStateByInteraction,
} from '#src/records/sound/dsp_settings.ts'
import { secondOrderSections } from '#src/records/sound/parametric_eq.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { PrimaryBodyTextLink } from '#src/ui/toasts/body_text_links.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { useSelectedPreset } from '../drawers/dsp_preset_change_builder.tsx'
import { DspFullScreenSettingsDrawer } from '../drawers/dsp_settings_drawer.tsx'
import { DspSettingsDrawerHeader, type DspSettingsTextSize } from '../drawers/dsp_settings_drawer_parts.tsx'
import { DspPromptCard } from '../drawers/dsp_settings_menu_card.tsx'
import { DspEqualizerGraphEditorView } from '../equalizer/graph_editor_view.tsx'
import { DspEqualizerGraphScrollViewPositionController } from '../equalizer/graph_position_controller.ts'
import type { HeadphoneEqCore } from './chosen_headphones.ts'
import { CommonHeadphoneBehaviors } from './custom_headphone_repository.tsx'
import { DspHeadphoneCustomRepoError, DspHeadphoneCustomRepoRow } from './custom_repository_rows.tsx'
import { HeadphoneDatabaseLoader, type LoaderCore, repositoryUrlFrom } from './headphone_database_loader.ts'
import { DspHeadphoneEqBodyLayout } from './headphone_eq_body_layout.tsx'
import { DspHeadphoneEqPresetSelectionDrawer } from './headphone_eq_preset_selection_drawer.tsx'
import { HeadphonePresetMenu } from './headphone_preset_menu.tsx'
import { DspHeadphoneCardText } from './headphone_rows.tsx'
import {
  DspHeadphoneSelectedPresetDetailsRow,
  DspHeadphoneSelectedPresetRow,
} from './selected_preset_rows.tsx'

/**
 * One object serves both ends: what choosing and storing a preset needs, and what the loader needs
 * to fetch the database.
 */
type DrawerCore = HeadphoneEqCore & LoaderCore

/** Corrects what the headphones do to the sound, by presets from an open database. */
export class DspHeadphoneEqSettingsDrawer extends DspFullScreenSettingsDrawer {
  /**
   * Only narrows the type. Without `declare` this would be a field of its own, and could reset to
   * undefined what the base constructor has just stored.
   */
  declare readonly core: DrawerCore
  readonly diagnosticName = 'Headphone EQ Settings Drawer'

  constructor(core: DrawerCore) {
    super(core)
  }

  header(): ReactNode {
    return <Header drawer={this} />
  }

  /**
   * A component of its own because it needs hooks: its state, and with it the loader, lasts as
   * long as the body is mounted.
   */
  protected override wrapBody(): ReactNode {
    return <DspHeadphoneEqSettingsDrawerBody core={this.core} textSize={this.textSize} />
  }

  /**
   * An arrow function, since the header passes it on as a bare callback. The settings are changed
   * in place, and `updateSelectedPreset` takes no argument, so it has to come second to pass on
   * the new state. Without a presets manager nothing happens.
   */
  setEnabled = (isEnabled: boolean): void => {
    const headphoneEq = this.core.dspPresetsManager?.selectedPreset.dspSettings.headphoneEq
    if (!headphoneEq) return
    setEnabledStateByInteraction(headphoneEq, isEnabled, { forceState: true })
    this.updateSelectedPreset()
  }
}

/**
 * `isEnabled` is a function so that the state can be read afresh whenever the manager reports a
 * change. With no manager the switch shows off.
 */
function Header({ drawer }: { drawer: DspHeadphoneEqSettingsDrawer }) {
  const { dspPresetsManager } = drawer.core
  const isLarge = drawer.textSize === 'large'
  return (
    <DspSettingsDrawerHeader
      title={useS().headphoneEq}
      isEnabled={() => dspPresetsManager?.selectedPreset.dspSettings.headphoneEq.isEnabled ?? false}
      onEnabledChanged={drawer.setEnabled}
      changeSource={dspPresetsManager}
      indicatorSize={isLarge ? 'fullScreenHeader' : 'normal'}
      switchSize={isLarge ? 'large' : 'standard'}
    />
  )
}

interface BodyProps {
  core: DrawerCore
  textSize: DspSettingsTextSize
}

/**
 * Assembled anew on each render of the body and spread into the sections, so they all see the same
 * settings and the same loader.
 */
interface SectionProps extends BodyProps {
  loader: HeadphoneDatabaseLoader
  headphoneEq: HeadphoneEqSettings
}

function DspHeadphoneEqSettingsDrawerBody({ core, textSize }: BodyProps) {
  // The initialiser runs for the first render only; a loader made on every render would lose its
  // database and its running load.
  const [loader] = useState(() => new HeadphoneDatabaseLoader(core))
  useEffect(() => {
    unawaited(loader.load(), 'the headphone presets')
    // Aborts a load that is still running, and the loader then drops whatever arrives late. The
    // selection drawer uses this same loader, so the body has to stay mounted beneath it.
    return () => loader.dispose()
  }, [loader])
  useListenable(loader)
  // Fetches the database if the first attempt failed or never began. If it is already there the
  // loader just notifies, so that parts depending on the connection are drawn again.
  useBusEventHandler('ConnectionEvent.online', () =>
    unawaited(loader.loadIfMissing(), 'the headphone presets'),
  )
  // Without a selected preset, fresh default settings stand in, so the sections need no check.
  // They are made for this render only: anything written to them would be lost, which is why
  // changes go through the core.
  const headphoneEq = useSelectedPreset(core)?.dspSettings.headphoneEq ?? newDSPSettings().headphoneEq
  const section = { core, textSize, loader, headphoneEq }
  // Depends on the stored preset alone, not on whether the correction is switched on or the
  // database has loaded.
  const hasPreset = headphoneEq.equalizer !== undefined
  return (
    <DspHeadphoneEqBodyLayout
      textSize={textSize}
      hasPreset={hasPreset}
      heading={<Heading {...section} />}
      description={<Description {...section} />}
      customRepository={
        <AnimatedContentSwapper alignment="fill">
          {loader.usingCustomRepository && <CustomRepository {...section} />}
        </AnimatedContentSwapper>
      }
      preset={
        <AnimatedContentSwapper alignment="fill">
          {hasPreset && (
            <View>
              <DspHeadphoneSelectedPresetRow {...section} />
              <DspHeadphoneSelectedPresetDetailsRow {...section} />
            </View>
          )}
        </AnimatedContentSwapper>
      }
      graph={<Graph {...section} />}
      licence={
        <AnimatedContentSwapper alignment="fill">
          {headphoneEq.vendor && headphoneEq.product && hasPreset && <Licence {...section} />}
        </AnimatedContentSwapper>
      }
    />
  )
}

// — What it is —

function useRepositoryPrompt(loader: HeadphoneDatabaseLoader) {
  // Each caller has to attach the returned ref to a view of its own, since the prompt is shown
  // from this context.
  const context = useViewContext()
  const ask = async () => {
    // The usual repository is not offered for editing: the prompt starts with an address only if
    // another one is in use.
    const shown = loader.usingCustomRepository ? loader.repositoryUrl : undefined
    const text = await CommonHeadphoneBehaviors.getCustomHeadphoneRepoUrl(context, shown)
    // Undefined means that no address was given, and the repository stays as it is. Otherwise the
    // text is tidied first: one that ends in the name of the database file loses that name but
    // keeps the slash before it. Choosing stores the address and loads from it.
    if (text !== undefined) await loader.chooseRepository(repositoryUrlFrom(text))
  }
  return { ref: context.ref, ask: () => unawaited(ask(), 'another repository') }
}

function Heading({ loader, textSize }: SectionProps) {
  const { ref, ask } = useRepositoryPrompt(loader)
  const isLarge = textSize === 'large'
  // The logo keeps its proportions of 106 to 52, so a height of 66 gives a width of about 135, and
  // 40 gives about 82.
  const height = isLarge ? 66 : 40
  const color = useThemeColor(colorIds.title)
  return (
    <View ref={ref} style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' }}>
      <TarnImage image="orvelFromTarnLogo" style={{ height, width: (height * 106) / 52, color }} />
      <ContextMenuButton
        icon="moreHorizontal"
        iconSize={isLarge ? 36 : 24}
        width={44}
        onTap={ask}
        automationId="dsp_headphone_repo_menu"
      />
    </View>
  )
}

/**
 * The same mark opens and closes a link, and it is also the key under which the styler finds the
 * link's look, so all three must agree.
 */
const linkMark = '<link>'
const marked = (text: string) => linkMark + text + linkMark

interface TextWithLinkProps {
  /** The link stands between two marks. */
  text: string
  textThemeId: string
  lineHeightScaleFactor?: number
  /**
   * A function, so the address is looked up on the tap and not while rendering.
   */
  address: () => string
  /**
   * The level at which a page that could not be opened is logged.
   */
  log: 'fine' | 'info'
}

/**
 * The remaining props, text theme and line height, go to the link as well as to the text around
 * it, so the two match within a line.
 */
function TextWithLink({ text, address, log, ...look }: TextWithLinkProps) {
  const open = () => {
    // Kept in a variable so that the log names the very address that was tried.
    const page = address()
    openWebPage(page, () => Loggers.dsp[log](`Could not open ${page}`))
  }
  const link = { ...look, linkThemeId: styleIds.textLink.primary, onTap: open }
  return (
    <TokenizedStringStyler
      text={text}
      styleLookup={new Map([[linkMark, link]])}
      defaultTokenStyle={{ ...look, colorId: colorIds.title }}
    />
  )
}

/**
 * The marked words are passed into the translated sentence, so each language can put the link
 * where its grammar wants it.
 */
function Description({ textSize }: SectionProps) {
  const s = useS()
  const isLarge = textSize === 'large'
  return (
    <TextWithLink
      text={s.orvelIsAnOpenCommunityMaintainedDirectoryDescriptionText(marked(s.seeHere))}
      textThemeId={isLarge ? styleIds.text.heading5 : styleIds.text.body2}
      lineHeightScaleFactor={isLarge ? 1.25 : undefined}
      address={webLinks.headphoneDatabase}
      log="fine"
    />
  )
}

/**
 * Present only while another repository is in use, and so is the error row, which also appears
 * when the error is just "offline". Clearing stores the default address and loads from it; the
 * loader's notice then makes the body take this section away.
 */
function CustomRepository({ loader }: SectionProps) {
  const { ref, ask } = useRepositoryPrompt(loader)
  const clear = () => unawaited(loader.clearCustomRepository(), 'the usual repository')
  return (
    <View ref={ref} style={{ paddingHorizontal: 16, paddingTop: 16, paddingBottom: 24 }}>
      <DspHeadphoneCustomRepoRow repositoryUrl={loader.repositoryUrl} onTap={ask} onClear={clear} />
      {loader.error !== undefined && (
        <DspHeadphoneCustomRepoError isOnline={loader.isOnline} error={loader.error} onClear={clear} />
      )}
    </View>
  )
}

/**
 * The body includes this only when maker, model and preset are all stored, so the author named
 * here belongs to the preset in use.
 */
function Licence({ headphoneEq, textSize }: SectionProps) {
  const s = useS()
  const isLarge = textSize === 'large'
  const author = s.presetCreatedByX(headphoneEq.equalizer?.author ?? '')
  return (
    <View style={{ paddingHorizontal: 16, paddingTop: isLarge ? 24 : 4, gap: 2 }}>
      {isLarge ? (
        <HeadingText headingType="heading3">{author}</HeadingText>
      ) : (
        <DspHeadphoneCardText text={author} textSize={textSize} isTitle />
      )}
      <TextWithLink
        text={s.distributedByX(marked('Orvel from Tarn'))}
        textThemeId={isLarge ? styleIds.text.body1 : styleIds.text.body3}
        address={webLinks.headphoneDatabaseAttribution}
        log="info"
      />
    </View>
  )
}

// — What it does —

function Graph({ core, loader, headphoneEq, textSize }: SectionProps) {
  // Kept in state so that the graph's scroll position survives new renders, such as those caused
  // by the loader.
  const [positionController] = useState(() => new DspEqualizerGraphScrollViewPositionController())
  // Both hooks run on every render, in this order. The first colour is the top of the gradient and
  // the second the bottom; a missing one becomes transparent.
  const [top, bottom] = [useThemeColor(colorIds.headphoneGraph), useThemeColor(colorIds.mixTint)]
  const hasPreset = headphoneEq.equalizer !== undefined
  // The editor view calls this with its finished graph. What lies on top depends on the preset:
  // with one there is something to export, without one the prompt covers the graph.
  const around = (graph: ReactNode) => (
    <View
      style={{
        flex: 1,
        borderRadius: 12,
        overflow: 'hidden',
        backgroundImage: `linear-gradient(${top ?? 'transparent'}, ${bottom ?? 'transparent'})`,
      }}
    >
      {graph}
      {hasPreset ? (
        <ExportButton core={core} textSize={textSize} />
      ) : (
        <Prompt core={core} loader={loader} textSize={textSize} />
      )}
    </View>
  )
  // The curve is worked out from the stored settings on each render, so it is right even when
  // offline or before the database has loaded.
  return (
    <DspEqualizerGraphEditorView
      core={core}
      positionController={positionController}
      showBandLoci={false}
      secondOrderSections={secondOrderSections(headphoneParametricEq(headphoneEq))}
      foregroundStyle="lineGraph"
      labelSize={textSize}
      graphWrapper={around}
    />
  )
}

function ExportButton({ core, textSize }: BodyProps) {
  const s = useS()
  const context = useViewContext()
  // The padding enlarges the area that takes the tap: 52 + 2 * 14 = 80 across in the large size,
  // 24 + 2 * 8 = 40 in the standard one.
  const [size, inset] = textSize === 'large' ? [52, 14] : [24, 8]
  return (
    <View ref={context.ref} style={{ position: 'absolute', right: 0, bottom: 0 }}>
      <InteractiveIcon
        iconWidget={<TarnImage image="exportInCircle" style={{ width: size, height: size }} />}
        hitAreaPadding={{ padding: inset }}
        accessibilityLabel={s.saveAsEqualizerPreset}
        automationId="dsp_headphone_export"
        onTap={() => unawaited(HeadphonePresetMenu.saveAsEqualizerPreset(context, core), 'saving a preset')}
      />
    </View>
  )
}

/**
 * Stands over the graph as long as no preset is stored, which is why it has no use for the
 * headphone settings. It spans the full height and centres the card; only a large layout with
 * side-by-side columns lets the card be narrower than the graph.
 */
function Prompt({ core, loader, textSize }: Omit<SectionProps, 'headphoneEq'>) {
  const s = useS()
  const context = useViewContext()
  const { showsColumnsSideBySide } = useAppUiConfiguration()
  const color = useThemeColor(colorIds.title)
  const isLarge = textSize === 'large'
  const size = isLarge ? 44 : 32
  // Shared by the two kinds of link below, so both sizes act alike and answer to the same
  // automation id.
  const select = {
    text: s.select,
    automationId: 'dsp_headphone_select',
    // No headphones are passed, so the search begins without a choice. The loader is the body's
    // own, and a database that is loaded or on its way is used instead of being fetched again.
    onTap: () =>
      unawaited(DspHeadphoneEqPresetSelectionDrawer.show(context, core, loader), 'choosing headphones'),
  }
  return (
    <View
      ref={context.ref}
      style={{
        position: 'absolute',
        top: 0,
        bottom: 0,
        start: isLarge ? 16 : 8,
        end: isLarge ? 16 : 8,
        justifyContent: 'center',
        alignItems: isLarge && showsColumnsSideBySide ? 'center' : 'stretch',
      }}
    >
      <DspPromptCard
        leading={<TarnImage image="headphonesIcon" style={{ width: size, height: size, color }} />}
        trailing={
          isLarge ? (
            <PrimaryBodyTextLink {...select} bodyTextType="bodyText1" />
          ) : (
            <PrimaryTextLink {...select} />
          )
        }
        spacing={isLarge ? 20 : 8}
        padding={
          isLarge
            ? { paddingStart: 32, paddingEnd: 24, paddingVertical: 28 }
            : { paddingHorizontal: 8, paddingVertical: 16 }
        }
      >
        {isLarge ? (
          <HeadingText headingType="heading4">{s.selectYourHeadphones}</HeadingText>
        ) : (
          <BodyText bodyTextType="bodyText2" highlightValue>
            {s.selectYourHeadphones}
          </BodyText>
        )}
        <BodyText bodyTextType={isLarge ? 'bodyText1' : 'bodyText3'}>
          {s.browseByManufacturerOrModel}
        </BodyText>
      </DspPromptCard>
    </View>
  )
}
