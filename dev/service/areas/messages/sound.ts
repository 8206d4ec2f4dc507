const RATE = 16_000
const NOTE_SECONDS = 0.13
const NOTES_MAX = 14
const SCALE = [262, 294, 330, 392, 440, 523, 587, 659]

function note(samples: Float32Array, hertz: number) {
  for (let at = 0; at < samples.length; at += 1) {
    const turn = (2 * Math.PI * hertz * at) / RATE
    const fade = Math.sin((Math.PI * at) / samples.length)
    samples[at] = 0.35 * fade * (Math.sin(turn) + 0.4 * Math.sin(2 * turn))
  }
}

function wavOf(samples: Float32Array) {
  const file = Buffer.alloc(44 + samples.length * 2)
  file.write('RIFF', 0)
  file.writeUInt32LE(file.length - 8, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20) // PCM
  file.writeUInt16LE(1, 22) // mono
  file.writeUInt32LE(RATE, 24)
  file.writeUInt32LE(RATE * 2, 28)
  file.writeUInt16LE(2, 32)
  file.writeUInt16LE(16, 34)
  file.write('data', 36)
  file.writeUInt32LE(samples.length * 2, 40)
  samples.forEach((sample, at) => file.writeInt16LE(Math.round(sample * 0x7fff), 44 + at * 2))
  return file
}

/**
 * Stands in for a reminder read aloud: a short tune with one note per character, so that different
 * reminders sound different. The result is a real WAV file, as players check the format.
 */
export function tuneOf(text: string) {
  const signs = [...text].slice(0, NOTES_MAX)
  const length = Math.round(RATE * NOTE_SECONDS)
  const samples = new Float32Array(length * signs.length)
  signs.forEach((sign, at) => {
    const hertz = SCALE[(sign.codePointAt(0) ?? 0) % SCALE.length] ?? 440
    note(samples.subarray(at * length, (at + 1) * length), hertz)
  })
  return wavOf(samples)
}
