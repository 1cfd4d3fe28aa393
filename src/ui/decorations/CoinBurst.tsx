import { useState } from 'react'
import { CoinBurstPainter, makeCoin } from '../painters/coins'
import { Painting } from '../painters/Painting'

interface CoinBurstProps {
  /** plays each time this becomes true */
  active: boolean
}

const RUN = 1100

/** Gold coins over the whole container, for a red packet that was just opened. */
export function CoinBurst({ active }: CoinBurstProps) {
  const throwCoins = () => Array.from({ length: 26 }, () => makeCoin())
  const [burst, setBurst] = useState({ active, number: 0, coins: active ? throwCoins() : [] })
  if (active !== burst.active)
    setBurst(active ? { active, number: burst.number + 1, coins: throwCoins() } : { ...burst, active })
  const { coins, number } = burst
  if (coins.length === 0) return null
  return (
    <Painting
      key={number}
      paint={CoinBurstPainter}
      inputs={(elapsed) => ({ coins, progress: elapsed / RUN })}
      runsFor={RUN}
    />
  )
}
