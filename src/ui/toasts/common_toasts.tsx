/*
 * Puts together the wording, icon and tap action of messages that several screens show, and hands
 * them to `ToastBar`. Callers go through `CommonToasts`; its methods pick the localized strings
 * and end in `show`, apart from one that uses `ToastBar.showErrorToast` directly and those that
 * close a toast. Helpers above it share what is alike among playlists, folders and removals.
 * Actions that open a page take the navigator when the toast is asked for, because the tap may
 * come after the view has gone. Toasts with a fixed id appear once at a time, and only those can
 * be closed from here.
 */
import { RoundProgressIndicator } from '#src/design_system/controls/indicators/round_progress_indicator.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { S } from '#src/l10n/s.ts'
import { localStringFromModelObjectType } from '#src/library/display/object_type_names.ts'
import { Album } from '#src/library/objects/album.ts'
import { Artist } from '#src/library/objects/artist.ts'
import type { ModelObject } from '#src/library/objects/model_object.ts'
import { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { contentSourceLabels, contentSourceOf } from '#src/records/content_source.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { NavigationItemTargetType } from '#src/ui/navigation/navigation_item_target_type.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { BodyTextWithContainedLink } from './body_text_links.tsx'
import { ToastBar, type ToastBarOptions, type ToastBarType, toastManagerKey } from './toasts.tsx'

/**
 * Each entry is an icon's name and, where it needs one, a size; without a size `Icon` gets
 * `undefined`. `satisfies` checks the names while `keyof typeof icons` stays the exact list of
 * keys that `show` accepts.
 */
const icons = {
  plus: ['add'],
  alert: ['alert'],
  cleared: ['alert', 31],
  storage: ['check', 31],
  downloadRemoved: ['close', 31],
  removedFromLibrary: ['remove'],
  download: ['download'],
  move: ['folder'],
  ban: ['info'],
  addedToLibrary: ['library'],
  listenLater: ['listenLater'],
  offline: ['offline'],
  playlist: ['playlist'],
} as const satisfies Record<string, readonly [IconName, size?: number]>

/**
 * A component of its own, because the colour comes from a hook and the toasts are built outside
 * rendering.
 */
const OpenIcon = () => <Icon name="forward" style={{ color: useThemeColor(colorIds.action) }} />

/**
 * Every toast with one of the icons above goes through here. Without a `toastBarId` the toast gets
 * a random id, so equal messages may lie on each other.
 */
function show(
  context: ViewContext,
  type: ToastBarType,
  icon: keyof typeof icons,
  options: ToastBarOptions,
  toastBarId?: string,
): void {
  // The cast gives all entries the same shape, since some of the tuples have no second element to
  // take apart.
  const [name, size] = icons[icon] as readonly [IconName, size?: number]
  // The options come after the icon, so a `leadingIcon` among them wins. `removing` relies on this
  // to show its progress indicator in place of the download icon.
  new ToastBar(type, { leadingIcon: <Icon name={name} size={size} />, ...options }).show(context, toastBarId)
}

/** Its name, and what opens its page, also when the view that asks for it has gone. */
function shownOf(context: ViewContext, object: ModelObject): { name: string; open?: () => boolean } {
  const { objectId: id } = object
  // Read now and kept by the closures below: the tap may come when this context is no longer
  // mounted.
  const { navigator } = context
  if (object instanceof Album) {
    // A live show is an `Album` too, but has a page of another kind. What the navigation returns
    // is also the toast's answer to whether it closes.
    const open = object.isLiveShow ? Navigate.showPage : Navigate.albumPage
    return { name: object.state.title, open: () => open(context, id, { navigator }) }
  }
  if (object instanceof Artist)
    return { name: object.state.name, open: () => Navigate.artistPage(context, id, { navigator }) }
  // Tracks have a name but no page to open, and other objects have neither. Callers must therefore
  // check `open` before they offer a tap.
  return { name: object instanceof Track ? object.state.title : '' }
}

const titleAndArtist = ({ state }: Album) => `${state.title} - ${state.albumArtist}`

/** None for the application's own. */
const serviceOfPlaylist = (playlist: Playlist) => contentSourceLabels[contentSourceOf(playlist)]
/**
 * A folder that is undefined, or has no service, is looked up as `unknown`. Callers that have two
 * wordings test the label and use the one without a service if it is empty.
 */
const serviceOfFolder = (folder: PlaylistFolder | undefined) =>
  contentSourceLabels[folder?.service ?? 'unknown']

/** Opens the playlist's page where the toast was asked for, though that view may have gone. */
const opening = (context: ViewContext, playlist: Playlist) => {
  // Taken before the tap for the same reason as in `shownOf`. The result is spread into a toast's
  // options and makes the whole toast tappable, not just the playlist's name.
  const { navigator } = context
  return { onToastActionTap: () => Navigate.playlistDetailsPage(context, playlist, { navigator }) }
}

/**
 * The plain `title` is needed beside `titleView`: the view is what is seen, while the title is
 * what a tap is reported with. For the event "Added to" and the playlist "Rock" both read "Added
 * to Rock".
 */
function playlistNamed(context: ViewContext, event: string, playlist: Playlist): void {
  // Both halves stay on one line. The event's text must not shrink, so when space runs out it is
  // the name that gives way and fades at its end.
  const line = { bodyTextType: 'bodyText2', wrapText: false, overflowType: 'fade' } as const
  show(context, 'info', 'playlist', {
    title: `${event} ${playlist.name}`,
    // Side by side, so that a long name shows its beginning, whichever way it is written.
    titleView: (
      <View style={{ flexDirection: 'row' }}>
        <BodyText {...line} style={{ flexShrink: 0 }}>{`${event} `}</BodyText>
        <BodyText {...line} colorId={colorIds.action}>
          {playlist.name}
        </BodyText>
      </View>
    ),
    ...opening(context, playlist),
  })
}

/** The folder's name leads there. */
function putInFolder(
  context: ViewContext,
  icon: 'plus' | 'move',
  message: 'copiedToPlaylistFolder' | 'movedToPlaylistFolder',
  folder: PlaylistFolder,
): void {
  // The message is formatted twice, once with the bare name for `title` and once with the name
  // between link tokens for `titleView`. Tokens in the title would turn up as raw characters
  // wherever it is used as text. The toast as such has no tap action, so only the name leads
  // anywhere, and the toast stays for the time of a message without an action.
  const s = S.of(context)
  const { navigator } = context
  // The root folder is shown under the label for all playlists instead of a name of its own.
  const name = folder.isRootFolder ? s.allPlaylists : folder.getName(s)
  show(context, 'info', icon, {
    title: s[message](name),
    titleView: (
      <BodyTextWithContainedLink
        text={s[message](BodyTextWithContainedLink.tokenizedLinkString(name))}
        bodyTextType="bodyText2"
        onTap={() => Navigate.playlistBrowser(context, folder.objectId, { navigator })}
      />
    ),
  })
}

/**
 * The ids under which the two waiting toasts are shown and later closed. `removing` and `close`
 * must take them from here, or the toast would not be found. As they differ, both removals can be
 * shown at once, and ending one leaves the other's toast alone.
 */
const removals = {
  removingDownloads: 'DownloadsWaitStateToastBar',
  removingQueuedDownloads: 'QueuedDownloadsRemovalWaitStateToastBar',
} as const

/** Stays until the removal has ended. */
function removing(context: ViewContext, what: keyof typeof removals): void {
  // Asking again while the toast is there changes nothing, because its id is taken; the time isn't
  // started anew either.
  const s = S.of(context)
  show(
    context,
    'info',
    'download',
    {
      title: s[what],
      leadingIcon: <RoundProgressIndicator strokeWidth={2} style={{ width: 13, height: 13 }} />,
      actionTitle: s.hide,
      // Hiding only closes the toast; the removal isn't told. The duration below, 900,000 ms or 15
      // minutes, is the longest the toast stays if nobody closes it sooner.
      onToastActionTap: () => true,
      displayDurationMs: 900_000,
    },
    removals[what],
  )
}

/**
 * Does nothing if the user has hidden the toast already, if it was never shown, or if there is no
 * manager around this context.
 */
const close = (context: ViewContext, what: keyof typeof removals) =>
  context.read(toastManagerKey)?.closeToastWithId(removals[what])

function goOnline(context: ViewContext, service: string): void {
  const s = S.of(context)
  // An empty service means the sentence that names none, so that no gap is left in the text.
  const title = service ? s.goOnlineToEditYourPlaylistType(service) : s.goOnlineToEditYourPlaylist
  show(context, 'error', 'alert', { title })
}

/** Short messages that several screens show. */
export const CommonToasts = {
  // — The library and playing —

  /** Albums and tracks. */
  addedToLibrary(context: ViewContext, object: ModelObject): void {
    // Objects that are neither an album nor a track show nothing.
    if (object instanceof Album) CommonToasts.albumAddedToLibrary(context, object)
    else if (object instanceof Track) CommonToasts.trackAddedToLibrary(context, object)
  },
  albumAddedToLibrary(context: ViewContext, album: Album): void {
    const title = S.of(context).addedToLibrary
    show(context, 'info', 'addedToLibrary', { title, subTitle: titleAndArtist(album) })
  },
  albumRemovedFromLibrary(context: ViewContext, album: Album): void {
    const title = S.of(context).removedFromLibrary
    show(context, 'info', 'removedFromLibrary', { title, subTitle: titleAndArtist(album) })
  },
  trackAddedToLibrary(context: ViewContext, { state }: Track): void {
    const title = S.of(context).addedToLibrary
    show(context, 'info', 'addedToLibrary', { title, subTitle: state.title })
  },
  bannedItemType(context: ViewContext, { objectType }: ModelObject): void {
    const s = S.of(context)
    show(context, 'info', 'ban', { title: s.xBanned(localStringFromModelObjectType(s, objectType)) })
  },
  unbannedItemType(context: ViewContext, { objectType }: ModelObject): void {
    const s = S.of(context)
    show(context, 'info', 'ban', { title: s.xUnbanned(localStringFromModelObjectType(s, objectType)) })
  },
  trackRequestForPlaybackFailure(context: ViewContext): void {
    ToastBar.showErrorToast(context, S.of(context).couldntLoadTracks)
  },
  /** A tap leads to what was added, unless the user is there. */
  listenLaterItemAdded(context: ViewContext, object: ModelObject): void {
    // `open` is missing for a track, which then gets its title but neither a tap nor an arrow.
    const { name, open } = shownOf(context, object)
    const target = NavigationItemTargetType.fromCoreObject(object)
    const isElsewhere = Navigate.allowedToNavigateToTargetForTypeAndItemId(target, object.objectId)
    // The fixed id matters because several mounted pages may report the same addition; the first
    // one shows it and the rest are dropped while it is there. It also means that a second item
    // added in that time isn't announced.
    show(
      context,
      'info',
      'listenLater',
      {
        title: S.of(context).addedToListenLater,
        subTitle: name,
        isWrappingTitle: true,
        ...(open && isElsewhere && { onToastActionTap: open, actionIcon: <OpenIcon /> }),
      },
      'ListenLaterItemAddedToastBar',
    )
  },

  // — Downloads —

  downloadStarted(context: ViewContext): void {
    show(context, 'info', 'download', { title: S.of(context).startingDownload })
  },
  downloadInitGenericFailure(context: ViewContext): void {
    const { downloadCouldNotBeInitiated: title, pleaseTryAgain: subTitle } = S.of(context)
    show(context, 'softError', 'alert', { title, subTitle, isWrappingSubtitle: true })
  },
  // Both the option and the whole object can be left out, and then the download is said to follow.
  // Pass false if nothing will be downloaded later.
  downloadFailureNoConnection(context: ViewContext, { willDownloadWhenOnline = true } = {}): void {
    const { noConnection: title, wellDownloadWhenOnline } = S.of(context)
    // Either an object with the subtitle or `false`. Spreading `false` adds no property, so the
    // toast then has a title only.
    const subTitle = willDownloadWhenOnline && { subTitle: wellDownloadWhenOnline }
    show(context, 'softError', 'offline', { title, ...subTitle, isWrappingSubtitle: true })
  },
  downloadRemoved(context: ViewContext): void {
    show(context, 'info', 'downloadRemoved', { title: S.of(context).removedFromDownloads })
  },
  downloadsRemoved(context: ViewContext): void {
    show(context, 'info', 'downloadRemoved', { title: S.of(context).downloadsRemoved })
  },
  queuedDownloadsCleared(context: ViewContext): void {
    show(context, 'info', 'cleared', { title: S.of(context).queuedDownloadsCleared })
  },
  downloadsRemovalInProgress: (context: ViewContext): void => removing(context, 'removingDownloads'),
  queuedDownloadsRemovalInProgress: (context: ViewContext): void =>
    removing(context, 'removingQueuedDownloads'),
  closeDownloadsRemovalInProgress: (context: ViewContext): void => close(context, 'removingDownloads'),
  closeQueuedDownloadsRemovalInProgress: (context: ViewContext): void =>
    close(context, 'removingQueuedDownloads'),
  // The title comes ready for display from the caller, as it does for `downloadLocationChanged`;
  // both may wrap since its length isn't known here.
  downloadsNotMoved(context: ViewContext, title: string): void {
    show(context, 'softError', 'alert', { title, isWrappingTitle: true })
  },
  downloadLocationChanged(context: ViewContext, title: string): void {
    show(context, 'info', 'storage', { title, isWrappingTitle: true })
  },

  // — Playlists and their folders —

  tracksAddedToPlaylist: (context: ViewContext, playlist: Playlist): void =>
    playlistNamed(context, S.of(context).addedTo, playlist),
  // A playlist saved from a daily mix is said to be saved, any other to be created. The rest of
  // the toast is that of `tracksAddedToPlaylist`.
  createdPlaylist(
    context: ViewContext,
    playlist: Playlist,
    { savedPlaylistFromDailyMix = false } = {},
  ): void {
    const { saved, created } = S.of(context)
    playlistNamed(context, savedPlaylistFromDailyMix ? saved : created, playlist)
  },
  // Mind the order of the two numbers: the matches come first and the total last, with folder and
  // playlist between them. With 8 matches among 10 tracks the text is built from `(8, 10,
  // service)`. The service is that of the folder, while the tap opens the playlist.
  tracksAddedToPlaylistOfType(
    context: ViewContext,
    matchedCount: number,
    folder: PlaylistFolder,
    playlist: Playlist,
    trackCount: number,
  ): void {
    const s = S.of(context)
    show(context, 'info', 'playlist', {
      title: s.xOfyAddedToPlaylistType(matchedCount, trackCount, serviceOfFolder(folder)),
      isWrappingTitle: true,
      actionTitle: s.viewPlaylist,
      ...opening(context, playlist),
    })
  },
  couldNotAddToPlaylistOfType(context: ViewContext, playlist: Playlist, count: number): void {
    const s = S.of(context)
    // Decides between two wordings, since the label may be empty. The count goes to both, so that
    // each can choose its own plural form.
    const service = serviceOfPlaylist(playlist)
    const title = service
      ? s.couldNotAddTrackToPlaylistType(service, count)
      : s.couldNotAddTrackToPlaylist(count)
    show(context, 'error', 'plus', { title })
  },
  couldNotMatchTrackToFolderOfType(
    context: ViewContext,
    folder: PlaylistFolder | undefined,
    count: number,
  ): void {
    const s = S.of(context)
    // The folder may be undefined here, and `serviceOfFolder` copes with that.
    const service = serviceOfFolder(folder)
    const title = service
      ? s.trackCouldNotBeMatchedToFolderType(service, count)
      : s.trackCouldNotBeMatched(count)
    show(context, 'error', 'alert', { title })
  },
  /** So the playlist was copied where it was to be moved. `count` is that of those without a match. */
  tracksCouldNotBeMatched(context: ViewContext, count: number): void {
    const title = S.of(context).xTracksCouldNotBeMatched(count)
    show(context, 'softError', 'move', { title, isWrappingTitle: true })
  },
  copiedToPlaylistFolder: (context: ViewContext, folder: PlaylistFolder): void =>
    putInFolder(context, 'plus', 'copiedToPlaylistFolder', folder),
  movedToPlaylistFolder: (context: ViewContext, folder: PlaylistFolder): void =>
    putInFolder(context, 'move', 'movedToPlaylistFolder', folder),
  // This and the next differ only in where the service is read from, the playlist or its folder.
  // Both end in the same error without an action.
  goOnlineToEditPlaylistOfType: (context: ViewContext, playlist: Playlist): void =>
    goOnline(context, serviceOfPlaylist(playlist)),
  goOnlineToEditPlaylistOfTypeByFolder: (context: ViewContext, folder: PlaylistFolder): void =>
    goOnline(context, serviceOfFolder(folder)),
}
