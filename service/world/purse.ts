import { refuse } from '../http/answers'

/** Copper coins (铜币) are bought with money, virtual coins (虚拟币) belong to the simulated phone, voice is in seconds. */
export type Asset = 'energy' | 'copper' | 'virtual' | 'voice'

export interface LedgerLine {
  readonly id: number
  readonly asset: Asset
  /** Below 0 when it was spent. */
  readonly change: number
  readonly balance: number
  readonly reason: string
  readonly at: number
}

const SHORTAGES: Record<Asset, [code: number, explain: (missing: number) => string]> = {
  energy: [40201, (missing) => `能量不足，还差 ${missing} 能量`],
  voice: [40202, () => '语音时长已用完，购买语音卡后即可继续通话'],
  copper: [40203, (missing) => `还差 ${missing} 铜币，请先充值`],
  virtual: [40204, (missing) => `还差 ${missing} 虚拟币`],
}

/**
 * What a person owns. All features pay from here and into here, so that balances are consistent and each change is in
 * the ledger.
 */
export function openPurse(first: Partial<Record<Asset, number>>, now: () => number) {
  const balances: Record<Asset, number> = { energy: 0, copper: 0, virtual: 0, voice: 0, ...first }
  const ledger: LedgerLine[] = []
  const openedAt = now()
  const past: Omit<LedgerLine, 'id' | 'balance'>[] = []
  const reserved: Record<Asset, number> = { energy: 0, copper: 0, virtual: 0, voice: 0 }
  const self = {
    get energy() {
      return balances.energy
    },
    get copper() {
      return balances.copper
    },
    get virtual() {
      return balances.virtual
    },
    get voice() {
      return balances.voice
    },
    /** The payments since the stand-in was started, newest first. */
    ledger: (asset?: Asset): LedgerLine[] => ledger.filter((line) => !asset || line.asset === asset).reverse(),

    /** Adds a payment from before the stand-in was started. It is already included in the balance. */
    remember(asset: Asset, change: number, reason: string, at: number) {
      past.push({ asset, change, reason, at })
    },
    /** All payments with the balance after each, newest first. */
    bill(asset: Asset): (Omit<LedgerLine, 'id'> & { id: string })[] {
      let balance = balances[asset]
      const before = past
        .map((line, index) => ({ ...line, id: `past-${index}` }))
        .filter((line) => line.asset === asset)
        .sort((one, other) => other.at - one.at)
      const lines = [...self.ledger(asset), ...before].map((line) => {
        const entry = { ...line, id: `${asset}-${line.id}`, balance }
        balance -= line.change
        return entry
      })
      if (balance === 0) return lines
      const at = Math.min(openedAt, lines.at(-1)?.at ?? openedAt) - 30 * 86_400_000
      return [...lines, { id: `${asset}-first`, asset, change: balance, balance, reason: '此前结余', at }]
    },

    /** Refuses the request when there isn't enough. */
    mustHold(asset: Asset, amount: number) {
      const missing = amount - (balances[asset] - reserved[asset])
      if (missing <= 0) return
      const [code, explain] = SHORTAGES[asset]
      const data = asset === 'energy' ? { requiredEnergy: amount, availableEnergy: balances.energy } : undefined
      throw refuse(code, explain(missing), { data })
    },
    /**
     * Reserves an amount for work that is paid at its end, so that nothing else can spend it. Returns a function that
     * releases it.
     */
    reserve(asset: Asset, amount: number): () => void {
      self.mustHold(asset, amount)
      reserved[asset] += amount
      return () => {
        reserved[asset] -= amount
        amount = 0
      }
    },
    /** Adds an amount, or takes it out after `mustHold` has checked it. */
    book(asset: Asset, change: number, reason: string) {
      if (!Number.isSafeInteger(change)) throw new Error(`${change} is no amount of ${asset}`)
      if (change === 0) return
      balances[asset] += change
      ledger.push({ id: ledger.length + 1, asset, change, balance: balances[asset], reason, at: now() })
    },
    pay(asset: Asset, amount: number, reason: string) {
      if (amount < 0) throw new Error(`a price of ${amount} would be a gift`)
      self.mustHold(asset, amount)
      self.book(asset, -amount, reason)
    },
  }
  return self
}

export type Purse = ReturnType<typeof openPurse>
