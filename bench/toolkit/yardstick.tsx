/*
 * Builds the same screen with plain elements and React DOM, to be bundled and run in an otherwise
 * empty page. It takes effect on loading: the styles go into the head, then the screen is
 * rendered. Sizes, texts and test ids repeat those of the phone's screen, so that the same clicks
 * and conditions work on both.
 */
import { useState } from 'react'
import { createRoot } from 'react-dom/client'

// The screens of phone_screens.tsx as a web page would have them.
const css = `
body { margin: 0; font: 16px Lato, sans-serif; height: 100vh; overflow: hidden }
.screen, .texts { display: flex; flex-direction: column; min-width: 0 }
.texts { flex: 1 }
.button { height: 40px; cursor: pointer }
.row { display: flex; align-items: center; height: 64px; padding: 0 16px; box-sizing: border-box; cursor: pointer }
.cover { width: 44px; height: 44px; border-radius: 4px; background: #8888; margin-inline-end: 12px }
.subtitle { font-size: 13px; color: #666 }
`

/**
 * Each row has a click handler that does nothing, as each `Pressable` there has, so that mounting
 * includes it here too.
 */
function Row({ index }: { index: number }) {
  return (
    <div data-testid={`row_${index}`} className="row" role="button" tabIndex={0} onClick={() => {}}>
      <div className="cover" />
      <div className="texts">
        <span className="title">Title {index}</span>
        <span className="subtitle">Artist {index % 97}</span>
      </div>
    </div>
  )
}

/**
 * Keeps the same two states as `PhoneScreen`, but has no lazy list: all rows are mounted at once.
 */
function Screen({ count }: { count: number }) {
  const [isShown, setShown] = useState(false)
  const [taps, setTaps] = useState(0)
  return (
    <div className="screen">
      <div
        data-testid="show"
        className="button"
        role="button"
        tabIndex={0}
        onClick={() => setShown(!isShown)}
      >
        Show
      </div>
      <div
        data-testid="count"
        className="button"
        role="button"
        tabIndex={0}
        onClick={() => setTaps(taps + 1)}
      >
        <span data-testid="taps">{taps}</span>
      </div>
      {isShown && (
        <div data-testid="rows">
          {[...Array(count).keys()].map(index => (
            <Row key={index} index={index} />
          ))}
        </div>
      )}
    </div>
  )
}

const style = document.createElement('style')
style.textContent = css
// Before the first render, so that no layout is made without the rules.
document.head.append(style)
// The benchmark waits for exactly 2,000 children of 'rows'; with another count its condition would
// never hold.
createRoot(document.getElementById('screen')!).render(<Screen count={2000} />)
