/** What belongs to a world or a person, and goes with it: `make` runs when somebody first asks. */
export function oneFor<K extends object, V, More extends unknown[] = []>(make: (key: K, ...more: More) => V) {
  const known = new WeakMap<K, V>()
  return (key: K, ...more: More): V => {
    const one = known.get(key) ?? make(key, ...more)
    known.set(key, one)
    return one
  }
}
