import { nativeChannel, setBrowserForm } from './host'

const CHANNEL = 'com.tidewell/audio_route'
const channel = nativeChannel(CHANNEL)

// browsers can't choose where the sound is played
setBrowserForm(CHANNEL, async () => undefined)

/** Loudspeaker or earpiece, for as long as a call lasts. */
export const setSpeakerphone = (enabled: boolean): Promise<unknown> => channel.invoke('setSpeakerphone', { enabled })

export const resetAudioRoute = (): Promise<unknown> => channel.invoke('reset')
