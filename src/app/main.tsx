import '@/ui/base.css'
import { startApp } from './startApp'

void startApp(document.getElementById('root') as HTMLElement)
