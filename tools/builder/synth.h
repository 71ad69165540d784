// Creates sounds from text.
#pragma once
#include <string_view>

#include "tools/builder/convert.h"
#include "tools/builder/sound.h"

namespace Content {

// .synth: sox effect chains, one per line, mixed together. Other lines: "loop=0.2" makes a loop with a crossfade of
// that many seconds; "gain=-9" sets the peak (default -3 dB); "drive=9" applies soft clipping to the highest 9 dB,
// which makes a hit denser; "hall=0.4" sets the share of the stadium's echo (default 0.2; loops have none).
Sound PlaySynth(const Path& file, std::string_view text);

// .song: the first line is "tempo=128 order=[A, A, B, A]", with optional `shift` in semitones, `gain`, `crowd` for the
// noise of an audience, and "loop=false" for a tune that ends. Then each part of the song has a line with its name and
// its instruments, in 16 steps:
//     A bass "a...a.a.c...d.e." drums "x.h.s.h.x.xhs.h."
// Letters are the notes of A minor, capitals an octave higher, "-" holds a note; x, h and s are kick, hat and snare.
// An instrument can appear twice in a part, such as two leads. `chords` are played by distorted guitars, `picking` by a
// clean one whose notes ring on.
Sound PlaySong(const Path& file, std::string_view text);

// voices.csv: one spoken line per row: name, speaker, text, and optionally the seconds of silence before it.
Resources RecordVoices(const Path& file, Cache& cache);

}  // namespace Content
