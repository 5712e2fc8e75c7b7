/*
 * Draws a square tile in two layers: a rendered frame picture at the bottom and, above it, a round
 * window in which the faces of the turns follow one another. The frame arrives asynchronously as a
 * data URI, so the window can already be turning while the frame is still missing. Faces holds the
 * position and the timer, and a changed key on Face is what makes Swapper exchange one face for
 * the next.
 */
import { useEffect, useMemo, useState } from 'react'
import { clock } from '#common/clock.ts'
import { phone } from '#platform/phone.ts'
import type { ContinueListeningSession } from '#src/continue_listening/continue_listening_session.ts'
import {
  type ContinueTileTurn,
  continueTileTurns,
  continueTileWindow,
  renderContinueTileFrame,
} from '#src/continue_listening/continue_tile_picture.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import { Cover } from '#src/ui/objects/albums/album_image.tsx'
import { easeInOut } from '#toolkit/curves.ts'
import type { Transition } from '#toolkit/transitions.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { Image, Text, View } from '#toolkit/views/basic.ts'
import { useSeen } from '#toolkit/views/seen.tsx'
import { fill } from '#toolkit/views/style.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'

/**
 * Both offsets are a full width, so the new face comes in from the right as the old one goes out
 * to the left. 525 is well under the 2500 between turns, so one slide is over before the next
 * begins.
 */
const slide: Transition = {
  away: { translateX: '100%' },
  leaveAway: { translateX: '-100%' },
  duration: 525,
  curve: easeInOut,
}

/** What there is to listen on to, as a square picture in which the artists take turns. */
export function ContinueTileArt({ session, size }: { session: ContinueListeningSession; size: number }) {
  const s = useS()
  const { artworkCache } = useCore().cache
  // Rounded up to whole device pixels: a size of 101 at a ratio of 1.5 gives 152. An unknown ratio
  // counts as 1.
  const pixels = Math.ceil(size * (useValue(phone.window.pixelRatio) ?? 1))
  // The label is among the dependencies because the frame is drawn with texts from s and must be
  // drawn anew when the label changes.
  const frame = usePromised(async () => {
    const png = await renderContinueTileFrame(artworkCache, session, pixels, s)
    return png && `data:image/png;base64,${Buffer.from(png).toString('base64')}`
  }, [session, pixels, s.continueArtLabel])
  // Fractions of the tile: x and y are the middle of the window and part is its diameter, hence
  // the half width taken off below.
  const { x, y, size: part } = continueTileWindow
  const width = part * size
  return (
    <View style={{ width: size, height: size, backgroundColor: '#2c2c2e' }}>
      {frame && <Image source={frame} style={{ width: size, height: size }} />}
      <View
        style={{
          position: 'absolute',
          left: x * size - width / 2,
          top: y * size - width / 2,
          width,
          height: width,
          borderRadius: '50%',
          overflow: 'hidden',
          backgroundColor: '#454545',
        }}
      >
        <Faces turns={continueTileTurns(session)} size={width} />
      </View>
    </View>
  )
}

/** They turn only while somebody could see it. */
function Faces({ turns, size }: { turns: readonly ContinueTileTurn[]; size: number }) {
  const isSeen = useSeen()
  const isResumed = (useValue(phone.lifecycle.state) ?? 'resumed') === 'resumed'
  // The list is built anew at each render of the tile, so it is compared by content and not by
  // identity.
  const names = JSON.stringify(turns)
  const [shown, setShown] = useState({ names, index: 0 })
  // Setting state while rendering makes React render again at once, so an index from the old list
  // isn't shown with the new one.
  if (shown.names !== names) setShown({ names, index: 0 })
  const isTurning = turns.length > 1 && isSeen && isResumed
  useEffect(() => {
    if (!isTurning) return
    // Takes the names from the current state, since the effect doesn't run again when only the
    // list changes.
    const turn = () => setShown(({ names, index }) => ({ names, index: index + 1 }))
    const timer = clock.every(2500, turn)
    return () => timer.cancel()
  }, [isTurning])
  // The index only grows and is wrapped here: index 7 of 3 turns is place 1. With no turns the
  // divisor is 1 instead of 0, place is 0 and nothing is drawn.
  const place = shown.index % Math.max(1, turns.length)
  const turn = turns[place]
  return (
    <Swapper alignment="fill" transition={slide} style={fill}>
      {turn && <Face key={`${names} ${place}`} turn={turn} size={size} />}
    </Swapper>
  )
}

function Face({ turn: { imageKey, initials }, size }: { turn: ContinueTileTurn; size: number }) {
  // Used either as the whole face or as the placeholder under a cover.
  const letters = useMemo(
    () => (
      <View style={[fill, { alignItems: 'center', justifyContent: 'center', backgroundColor: '#454545' }]}>
        <Text style={{ fontFamily: 'Grifo M', fontSize: 0.385 * size, color: '#ffffff' }}>{initials}</Text>
      </View>
    ),
    [initials, size],
  )
  return (
    <View style={{ width: size, height: size }}>
      {imageKey === undefined ? letters : <Cover uri={imageKey} size={size} placeholder={letters} />}
    </View>
  )
}
