/*
 * Draws the parts of the listen-later list: a row for an item, the coloured ground, and a collage
 * of four pictures. The row comes from `rowOf` by the item's object type, and only its play or
 * remove button is made here. The collage takes its pictures from the settings stored for the
 * profile, not from the list's items, so it doesn't need the list to be loaded.
 */
import type { ReactNode } from 'react'
import { di } from '#common/service_locator.ts'
import { PrimaryOutlinedIconButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { PrimaryPlayIconButton } from '#src/design_system/controls/buttons/composed_buttons.tsx'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { ListenLaterState } from '#src/library/listen_later/listen_later_cubit.ts'
import { PlayBehavior } from '#src/library/objects/play_behavior.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { Cover } from '../albums/album_image.tsx'
import { GenericAlbumImage } from '../generic_images.tsx'
import { rowOf } from '../object_kinds.tsx'

/** Something on the list. */
export type ListenLaterItem = Exclude<ListenLaterState, string>[number]

export interface ListenLaterRowProps {
  item: ListenLaterItem
  useContextMenu: boolean
  /** Has a button that plays it, or takes what has been played off the list. */
  isManaged: boolean
}

/**
 * Without `isManaged` the auxiliary value is `false`, for which React draws nothing. The status is
 * followed inside the button, so this function needn't run again when an item has been played.
 */
export const ListenLaterRow = ({ item, useContextMenu, isManaged }: ListenLaterRowProps) =>
  rowOf(item.objectType, item, {
    useContextMenu,
    auxiliaryRowItems: isManaged && <ListenLaterActionIconButton item={item} />,
  })

function ListenLaterActionIconButton({ item }: Pick<ListenLaterRowProps, 'item'>) {
  const context = useViewContext()
  const core = useCore()
  const s = useS()
  // Status and availability are read from the item while rendering; without this the button would
  // stay on "play" after the item was played.
  useListenable(item)
  const play = () => new PlayBehavior(core, item).play(context, 'playNow')
  // There are three outcomes: a played item gets the remove button, an unplayed one that is
  // available gets the play button, and an unplayed one that isn't gets none. The differing keys
  // make the switcher treat the two buttons as separate children.
  return (
    <View ref={context.ref} style={{ marginStart: 8 }}>
      <CrossFadeSwitcher rate="slow">
        {item.getStatus() === 'played' ? (
          <PrimaryOutlinedIconButton
            key="Unmark"
            sizeCategory="small"
            accessibilityLabel={s.removeFromListenLater}
            onTap={() => item.removeFromListenLater()}
          >
            <Icon name="close" size={16} />
          </PrimaryOutlinedIconButton>
        ) : (
          item.isAvailableForPlayback && (
            <PrimaryPlayIconButton
              key="Play"
              sizeCategory="small"
              accessibilityLabel={s.playNow}
              onTap={play}
            />
          )
        )}
      </CrossFadeSwitcher>
    </View>
  )
}

/** Behind everything about the list. */
export function ListenLaterBackgroundContainer({ children }: { children: ReactNode }) {
  // Spread first in the style below, so the 16 there wins over a `paddingVertical` that it may
  // bring.
  const padding = usePagePadding()
  // Either colour may be missing; 'transparent' then takes its end, which keeps the gradient
  // valid.
  const [from, to] = [useThemeColor(colorIds.listenLaterStart), useThemeColor(colorIds.listenLaterEnd)]
  return (
    <View
      style={{
        ...padding,
        paddingVertical: 16,
        backgroundImage: `linear-gradient(90deg, ${from ?? 'transparent'}, ${to ?? 'transparent'})`,
      }}
    >
      {children}
    </View>
  )
}

/** So large is each of the four pictures. */
const side = 48

/** By the corner from which a picture comes: where its way begins, in degrees around its place, and which way it turns. */
const corners = [
  { name: 'top left', angle: 180, turn: 1 },
  { name: 'top right', angle: 0, turn: -1 },
  { name: 'bottom left', angle: 180, turn: -1 },
  { name: 'bottom right', angle: 0, turn: 1 },
]

/** Pictures of the first things on the list, which fly in when they appear. */
export function ListenLaterCollage() {
  const { profilePreferences } = di.get(PreferencesManager)
  useListenable(profilePreferences)
  const { profileId } = useCore().listenLaterManager
  const { duration } = useThemeMotion('slowGeneralColorTransition')
  const { curve } = useThemeMotion('activationStateTransition')
  // With no profile there are no settings, and all four places show the generic picture.
  const settings = profileId === undefined ? undefined : profilePreferences.profileSettings[profileId]
  return (
    <View
      style={{
        width: 2 * side,
        height: 2 * side,
        overflow: 'hidden',
        flexDirection: 'row',
        flexWrap: 'wrap',
      }}
    >
      {corners.map(({ name, angle, turn }, index) => {
        // Places wrap two to a row, so the order of `corners` must stay top left, top right,
        // bottom left, bottom right. With two stored pictures the top row is filled, and the
        // bottom row shows generic ones.
        const uri = settings?.listenLaterImageUris?.[index]
        // One full turn away from `angle`, so the way starts and ends in the same direction: 180 +
        // 360 = 540 turns back to 180 for the top left. The shift shrinks from 48 / 1.2 = 40 to 0
        // meanwhile, which makes a spiral that starts 40 to the left. The last rotation is the
        // negative of the first and cancels it at each step, so the picture stays upright.
        const end = angle + 360 * turn
        return (
          <View
            key={name}
            motion={{ duration, curve, from: { progress: 0 } }}
            style={{
              width: side,
              height: side,
              progress: 1,
              opacity: { from: 0, to: 1, power: 3 },
              transform: [
                { rotate: { from: end, to: angle } },
                { translateX: { from: side / 1.2, to: 0 } },
                { rotate: { from: -end, to: -angle } },
              ],
            }}
          >
            {uri ? <Cover uri={uri} size={side} /> : <GenericAlbumImage />}
          </View>
        )
      })}
    </View>
  )
}
