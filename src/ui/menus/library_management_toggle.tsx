import type { ReactNode } from 'react'
import { clock } from '#common/clock.ts'
import type { Core } from '#src/core/core.ts'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import type { WidgetActivationState } from '#src/design_system/controls/interaction_state.ts'
import { S } from '#src/l10n/s.ts'
import type { Markable } from '#src/library/marks/markable.ts'
import type { ModelObject } from '#src/library/objects/model_object.ts'
import type { MarkerObjectType } from '#src/records/markers.ts'
import { askForReviewAfter } from '#src/reviews/review_prompter.ts'
import type { SectionPlayStateControlsProps } from '#src/ui/controls/section_play_state_controls.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Icon } from '#toolkit/views/picture.tsx'

export type MarkedObject = ModelObject & Markable & { readonly objectType: MarkerObjectType }

const unbanLabels: { readonly [Type in MarkerObjectType]: (s: S) => string } = {
  album: s => s.unbanThisAlbum,
  artist: s => s.unbanThisArtist,
  composition: s => s.unbanThisComposition,
  track: s => s.unbanThisTrack,
}

interface Variant {
  appliesTo: (object: MarkedObject, core: Pick<Core, 'connectivity'>) => boolean
  icons: { activated: IconName; deactivated: IconName }
  /** The icon in words. */
  label: (s: S, object: MarkedObject) => string
  /** Answers what the toggle shows next. */
  press: (context: ViewContext, object: MarkedObject) => WidgetActivationState
}

/** The first that applies counts. */
const variants: Record<'banned' | 'favorite' | 'addToLibrary', Variant> = {
  banned: {
    appliesTo: object => object.isBanned,
    icons: { activated: 'ban', deactivated: 'ban' },
    label: (s, { objectType }) => unbanLabels[objectType](s),
    press(context, object) {
      CommonToasts.unbannedItemType(context, object)
      // Both edits go to the server together.
      object.unMarkAsBanned({ sync: false })
      object.unMarkAsFavorite()
      return 'deactivated'
    },
  },
  favorite: {
    appliesTo: object => object.isInLibrary,
    icons: { activated: 'favorite', deactivated: 'notFavorite' },
    label: s => s.favorite,
    press(_, object) {
      if (object.isFavorite) {
        object.unMarkAsFavorite({ sync: false })
        return 'deactivated'
      }
      object.markAsFavorite()
      askForReviewAfter('libraryAdd')
      return 'activated'
    },
  },
  addToLibrary: {
    appliesTo: (object, { connectivity }) => connectivity.isOnline && object.objectType === 'album',
    icons: { activated: 'add', deactivated: 'add' },
    label: s => s.addToLibrary,
    press(context, object) {
      object.addToLibrary()
      askForReviewAfter('libraryAdd')
      CommonToasts.addedToLibrary(context, object)
      return 'deactivated'
    },
  },
}

export type LibraryManagementToggle = Pick<
  SectionPlayStateControlsProps,
  | 'onToggle'
  | 'toggleAccessibilityLabel'
  | 'toggleInitialState'
  | 'toggleActivatedContent'
  | 'toggleDeactivatedContent'
>

/** When the toggle of an object has last become another one. */
const turned = new WeakMap<MarkedObject, number>()
const doubleTapWithin = 300

const iconOf = (name: IconName, key: string): ReactNode => <Icon key={key} name={name} size={35} />

/**
 * The one toggle at the head of an object's page: it lifts a ban, or marks what is in the library as a favourite, or adds an
 * album to the library. There is none where nothing of that applies.
 */
export function libraryManagementToggle(
  context: ViewContext,
  core: Pick<Core, 'connectivity'>,
  object: MarkedObject,
): LibraryManagementToggle | undefined {
  const found = Object.entries(variants).find(([, { appliesTo }]) => appliesTo(object, core))
  if (!found) return undefined
  const [name, { icons, label, press }] = found
  return {
    onToggle() {
      const now = clock.elapsed()
      // Who taps "add to library" twice doesn't mean the heart that is there by then.
      if (now - (turned.get(object) ?? Number.NEGATIVE_INFINITY) < doubleTapWithin) return 'deactivated'
      if (name !== 'favorite') turned.set(object, now)
      return press(context, object)
    },
    toggleAccessibilityLabel: label(S.of(context), object),
    toggleInitialState: object.isFavorite && !object.isBanned ? 'activated' : 'deactivated',
    toggleActivatedContent: iconOf(icons.activated, name),
    toggleDeactivatedContent: (
      <CrossFadeSwitcher rate="slow">{iconOf(icons.deactivated, name)}</CrossFadeSwitcher>
    ),
  }
}
