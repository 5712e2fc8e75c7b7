import { NowPlayingBar, type NowPlayingBarProps } from './now_playing_bar.tsx'

export interface TabletFooterProps extends NowPlayingBarProps {
  /** Opens the player with what comes next. */
  showQueue: () => void
  automationId: string
}

/** What plays now, at the foot of wide screens. It is still empty. */
export const TabletFooter = (props: TabletFooterProps) => <NowPlayingBar {...props} />
