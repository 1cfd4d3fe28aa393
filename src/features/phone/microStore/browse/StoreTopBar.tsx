/*
 * Draws the store's header, which goes back by itself through the router but leaves search and
 * wallet to its caller. The search field is a button that only looks like an input: typing happens
 * elsewhere.
 */
import { router } from '@/core/router'
import { IconButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './StoreTopBar.module.css'

interface StoreTopBarProps {
  onSearch: () => void
  onWallet: () => void
}

export const StoreTopBar = ({ onSearch, onWallet }: StoreTopBarProps) => (
  <header className={styles.bar}>
    <IconButton icon="arrow_back_ios_new" size={20} label="返回" onTap={() => void router.back()} />
    <Tappable className={styles.search} onTap={onSearch} testId="micro-store-search">
      <Icon name="search" size={18} />
      搜索微聊商店
    </Tappable>
    <IconButton icon="account_balance_wallet" size={22} color="var(--price)" label="微聊钱包" onTap={onWallet} />
  </header>
)
