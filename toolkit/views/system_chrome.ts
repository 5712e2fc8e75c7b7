import { element } from './basic.ts'

export interface SystemChromeProps {
  /** Of what the phone itself shows above and below the application. */
  barStyle?: 'light-content' | 'dark-content'
  /** The ways in which the phone may be held; it turns the screen along with those. */
  orientations?: 'any' | 'portrait'
}

/** Says how the phone surrounds the application. The innermost one that says something counts. */
export const SystemChrome = element<SystemChromeProps>('system_chrome')
