import 'leaflet/dist/leaflet.css'
import { DivIcon, type LatLngTuple, Map as LeafletMap, Marker, Polyline, SVG } from 'leaflet'
import { type ReactNode, type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { type Page, usePageHolder } from '@/core/router'
import { fetchMapTile, type MapLayer } from '../api'
import styles from './CheckInMap.module.css'
import { FetchedTileLayer } from './tileLayer'

export interface MappedPlace {
  readonly name: string
  /** Undefined if the service doesn't know it. */
  readonly at?: LatLngTuple
}

export interface CheckInMapHandle {
  /** Centers the map on the last place. */
  showAgent(): void
}

interface CheckInMapProps {
  /** In chronological order. */
  places: readonly MappedPlace[]
  center: LatLngTuple
  /** Shown at the last known place. The middle of its lower edge marks the spot. */
  agent: ReactNode
  ref?: Ref<CheckInMapHandle>
}

/** The day on a real map. Each page has one map, which keeps its position and its tiles while the page is covered. */
export default function CheckInMap({ places, center, agent, ref }: CheckInMapProps) {
  const box = useRef<HTMLDivElement>(null)
  const { map, pins, agentSpot, showAgent } = usePageHolder((page) => makeMap(page, places, center))
  useImperativeHandle(ref, () => ({ showAgent }), [showAgent])

  useLayoutEffect(() => {
    if (!box.current) return
    // appending it again would restart all animations on it
    if (!box.current.contains(map.getContainer())) box.current.append(map.getContainer())
    const observer = new ResizeObserver(() => map.invalidateSize())
    observer.observe(box.current)
    return () => observer.disconnect()
  }, [map])

  return (
    <div ref={box} className={styles.box}>
      {pins.map(({ spot, name, isLast }, i) => createPortal(<PlacePin name={name} isLast={isLast} />, spot, String(i)))}
      {agentSpot && createPortal(<div className={styles.agent}>{agent}</div>, agentSpot)}
      <small className={styles.credit}>GS(2023)336号 · 天地图</small>
    </div>
  )
}

const PlacePin = ({ name, isLast }: { name: string; isLast: boolean }) => (
  <div className={styles.pin} data-last={isLast || undefined}>
    {name && <span>{name}</span>}
  </div>
)

const NAMES_FROM = 14

function makeMap(page: Page, places: readonly MappedPlace[], center: LatLngTuple) {
  const tilesOf = (layer: MapLayer) => {
    const tiles = new FetchedTileLayer((tile, signal) => fetchMapTile(layer, tile, signal))
    // not `map.remove()`, because the map must stay visible while the page closes with an animation
    page.onClose(() => tiles.stop())
    return tiles
  }
  const element = document.createElement('div')
  element.className = styles.map as string
  const map = new LeafletMap(element, {
    center,
    zoom: 15,
    minZoom: 12,
    maxZoom: 18,
    zoomControl: false,
    attributionControl: false,
    trackResize: false,
    // draws the route beyond the edges of the map, so that it isn't cut off during a swipe
    renderer: new SVG({ padding: 1 }),
    layers: [tilesOf('vec'), tilesOf('cva')],
  })
  // when the user zooms out, the names would overlap
  map.on('zoomend', () => void element.toggleAttribute('data-far', map.getZoom() < NAMES_FROM))

  const pins = places.flatMap(({ name, at }, i) =>
    at ? [{ name, at, isLast: i === places.length - 1, spot: addSpot(map, at) }] : [],
  )
  const route = pins.map(({ at }) => at)
  if (route.length > 1) {
    new Polyline(route, { color: 'white', opacity: 0.95, weight: 9, interactive: false }).addTo(map)
    new Polyline(route, { color: '#1A73E8', weight: 5, interactive: false }).addTo(map)
  }
  const last = route.at(-1)
  // The map gets its size when the page is visible. Then the agent must not be covered by the page's bar or the sheet,
  // as could happen on small phones.
  map.once('resize', () => {
    if (last) map.panInside(last, { paddingTopLeft: [40, 180], paddingBottomRight: [40, 56], animate: false })
  })
  return {
    map,
    pins,
    agentSpot: last && addSpot(map, last, 1000),
    showAgent: () => void map.panTo(last ?? center),
  }
}

/** Adds an element without a size that keeps its place on the map. */
function addSpot(map: LeafletMap, at: LatLngTuple, zIndexOffset = 0): HTMLElement {
  const spot = document.createElement('div')
  const icon = new DivIcon({ html: spot, className: styles.spot, iconSize: [0, 0] })
  new Marker(at, { icon, zIndexOffset, interactive: false, keyboard: false }).addTo(map)
  return spot
}
