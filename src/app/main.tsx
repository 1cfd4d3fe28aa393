import '@/ui/base.css'
import { followKeyboard } from '@/ui/keyboard'
import { startApp } from './startApp'

followKeyboard()
void startApp(document.getElementById('root') as HTMLElement)
