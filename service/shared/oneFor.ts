/**
 * Returns a function that keeps one value for each world or person. `make` creates the value when it is first needed.
 */
export function oneFor<K extends object, V, More extends unknown[] = []>(make: (key: K, ...more: More) => V) {
  const known = new WeakMap<K, V>()
  return (key: K, ...more: More): V => {
    const one = known.get(key) ?? make(key, ...more)
    known.set(key, one)
    return one
  }
}
