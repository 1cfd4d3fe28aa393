import { forgetFailedScripts } from '@/platform/failedScripts'
import '@/platform/olderIphones'
import '@/ui/base.css'
import { followKeyboard, keepFieldsFromZooming } from '@/ui/keyboard'
import { startApp } from './startApp'

forgetFailedScripts()
keepFieldsFromZooming()
followKeyboard()
void startApp(document.getElementById('root') as HTMLElement)
