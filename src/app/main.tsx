/*
 * Sets up the helpers for the whole page first, then hands the `root` element to `startApp`.
 */
import { forgetFailedScripts } from '@/platform/failedScripts'
import '@/platform/olderIphones'
import '@/ui/base.css'
import { followKeyboard, keepFieldsFromZooming } from '@/ui/keyboard'
import { pullRowsByMouse } from '@/ui/scroll/pullRows'
import { startApp } from './startApp'

forgetFailedScripts()
keepFieldsFromZooming()
followKeyboard()
pullRowsByMouse()
void startApp(document.getElementById('root') as HTMLElement)
