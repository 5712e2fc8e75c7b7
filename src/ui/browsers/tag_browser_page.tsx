/*
 * Puts together the page that lists the tags of a profile, for narrow and wide screens alike.
 * BaseBrowserPage creates a TagBrowserState, and TagBrowser reads tags, filter and profile from it
 * and gives the same title, menu and placeholder to whichever layout fits. The menu section writes
 * the choices of profile, shared tags and downloads back to that state. Creating a tag goes by the
 * tag manager instead.
 */
import { unawaited } from '#common/failures.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { TitledSwitch } from '#src/ui/controls/setting_switches.tsx'
import { coreKey, useCore } from '#src/ui/core_scope.tsx'
import { StringInputModal } from '#src/ui/drawers/string_input_modal.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { TagRow } from '#src/ui/objects/tag_views.tsx'
import { usePageState } from '#src/ui/pages/base_page.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { BrowserFilterButtons, BrowserHeadingMenuSection } from './browser_menu_section.tsx'
import { BaseBrowserPage, BrowserBody, BrowserRows, useBrowserPlaceholder } from './browser_page.tsx'
import { useSyncedSortMenu } from './synced_browser_sort_menu.ts'
import { TabletTagBrowserView } from './tablet/tablet_tag_browser_view.tsx'
import { TagBrowserState } from './tag_browser_state.ts'

/** The tags of a profile. */
export const TagBrowserPage = () => (
  <BaseBrowserPage
    pageLabel="Tag browser"
    createPageState={core => new TagBrowserState(core)}
    enteredFilters={{
      // The filter comes back only if something is downloaded. Otherwise the list could be
      // narrowed by a filter whose button is disabled, with no way to turn it off there.
      read: state => state.requireIsDownloaded,
      restore: (state, isRequired) => {
        state.requireIsDownloaded = isRequired && state.hasDownloadedItems
      },
    }}
  >
    <TagBrowser />
  </BaseBrowserPage>
)

/**
 * Nothing is created if the dialog yields no name or an empty one. The selected profile is looked
 * at after the dialog, as it may have changed while that was open.
 */
async function createTag(context: ViewContext): Promise<void> {
  const s = S.of(context)
  const { tagManager, profileManager } = context.read(coreKey)!
  const options = { confirmationString: s.create, hintText: s.newTagNameHint }
  const name = await new StringInputModal(s.createTag, options).show(context)
  if (name && profileManager.selectedProfile) tagManager.createTag(name)
}

function TagBrowser() {
  const s = useS()
  const context = useViewContext()
  const { profileManager } = useCore()
  // The assertion holds only below the BaseBrowserPage that creates this state.
  const state = usePageState(TagBrowserState)!
  const { isWideScreen } = useAppUiConfiguration()
  const { tags, textFilter, profileId } = state
  const create = () => unawaited(createTag(context), 'a new tag')
  const { selectedProfile, profiles } = profileManager
  // Undefined if the listed profile is the selected one, and also if no profile has that id. Both
  // cases get the text addressed to the user and the offer to create a tag; a known other profile
  // gets its name in the text and no such offer.
  const owner =
    selectedProfile?.profileId === profileId
      ? undefined
      : profiles.find(profile => profile.profileId === profileId)
  // A text filter counts as content, so a search without matches differs from having no tags: with
  // no tags and a filter set, isNotEmpty is true and hasFilterMatches false. The placeholder comes
  // from a hook, so this must stay above the branch for wide screens.
  const page = {
    title: s.tags,
    menuSection: <MenuSection state={state} />,
    placeholder: useBrowserPlaceholder({
      isNotEmpty: tags.length > 0 || textFilter !== undefined,
      hasFilterMatches: tags.length > 0,
      noContent: {
        icon: 'tag',
        ...(owner
          ? { description: s.profileHasntCreatedAnyTagsYet(owner.name) }
          : {
              description: s.youHaventCreatedAnyTagsYet,
              actionLabel: s.createNewTag,
              action: create,
            }),
      },
    }),
  }
  // Wrapped in a function so that the method is still called on the state.
  const scrollLabelOf = (index: number) => state.scrollLabelOf(index)
  if (isWideScreen)
    return <TabletTagBrowserView {...page} tags={tags} scrollLabelOf={scrollLabelOf} onCreate={create} />
  return (
    <BrowserBody
      {...page}
      trailing={
        <UiLogPoint itemDescription="Add tag button">
          <InteractiveIcon
            icon="add"
            hitAreaPadding={{ paddingHorizontal: 16, paddingVertical: 10 }}
            automationId="add_tag"
            accessibilityLabel={s.createTag}
            onTap={create}
          />
        </UiLogPoint>
      }
    >
      <BrowserRows
        itemCount={tags.length}
        renderRow={index => tags[index] && <TagRow key={tags[index].objectId} tag={tags[index]} />}
        scrollLabelOf={scrollLabelOf}
      />
    </BrowserBody>
  )
}

/**
 * The sort menu comes from a hook, so this has to be rendered as a component and not called as a
 * function.
 */
const MenuSection = ({ state }: { state: TagBrowserState }) => (
  <BrowserHeadingMenuSection
    isLeadingExpanded
    sort={useSyncedSortMenu(state)}
    leading={
      <View
        style={{
          flexDirection: 'row',
          alignItems: 'center',
          justifyContent: 'space-between',
          paddingEnd: 16,
        }}
      >
        <BrowserFilterButtons
          downloads={{
            isActive: state.requireIsDownloaded,
            isEnabled: state.hasDownloadedItems,
            onChanged: isActive => {
              state.requireIsDownloaded = isActive
            },
          }}
        />
        <ProfileSelection state={state} />
      </View>
    }
  />
)

/** Whose tags are listed, and whether those of everybody are. */
function ProfileSelection({ state }: { state: TagBrowserState }) {
  const s = useS()
  const { profileManager } = useCore()
  // The profiles and their names are read straight from the manager, so the menu has to follow it.
  useListenable(profileManager)
  const { selectedProfile, profiles } = profileManager
  const others = profiles.filter(profile => profile.profileId !== selectedProfile?.profileId)
  // With A selected and B and C beside it, the menu lists A's own tags, those of B and C, a
  // separator and the switch. Without a selected profile the separator goes too, and the switch
  // stands alone.
  const people = selectedProfile
    ? [
        { identifier: selectedProfile.profileId, title: s.myTags },
        ...others.map(({ profileId, name }) => ({ identifier: profileId, title: s.xsTags(name) })),
        'separator' as const,
      ]
    : []
  return (
    <UiLogPoint itemDescription="Profile select menu">
      <PrimaryPopUpMenuButton
        automationId="tagbrowser_profile"
        title={inCapitals(s.viewing)}
        selectedItemIdentifier={state.profileId}
        choiceHandler={profileId => {
          // The identifier is taken as a profile id unchecked, so only profiles may be choices
          // here. The 'shared' entry has tapping turned off and acts through its switch.
          state.profileId = profileId
          return profileId
        }}
        menuItems={[
          ...people,
          {
            identifier: 'shared',
            tappingEnabled: false,
            item: (
              <TitledSwitch
                title={s.sharedTags}
                leading={<Icon name="sharedTags" size={16} style={{ marginEnd: 14 }} />}
                value={state.includeShared}
                valueChangeHandler={isIncluded => {
                  // The profile stays as it is, so shared tags can be turned on or off beside
                  // anyone's.
                  state.includeShared = isIncluded
                }}
              />
            ),
          },
        ]}
      />
    </UiLogPoint>
  )
}
