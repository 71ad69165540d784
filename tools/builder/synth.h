// The text sources of sounds.
#pragma once
#include <string_view>

#include "tools/builder/convert.h"
#include "tools/builder/sound.h"

namespace Content {

// .synth: sox effect chains, one a line, mixed together. A line "loop=0.2" makes a loop whose end fades into its
// beginning for that many seconds; "gain=-9" sets the peak (-3 without it), "drive=9" bends the highest
// 9 dB, which makes a blow denser; "hall=0.4" lets the stadium answer more than the usual 0.2, "hall=0" not at all.
Sound PlaySynth(const Path& file, std::string_view text);

// .song: lines "tempo=128 order=[A, A, B, A]" (besides `shift` in semitones, `gain`, and `crowd`, an audience under
// it), and for each part its name with up to four instruments and their 16 steps: A bass "a...a.a.c...d.e." drums
// "x.h.s.h.x.xhs.h.". Letters are the notes of A minor, capitals an octave higher, "-" holds a note; x, h and s are
// kick, hat and snare.
Sound PlaySong(const Path& file, std::string_view text);

// voices.csv: one spoken sound a row: name, speaker, text.
Resources Speak(const Path& file, Cache& cache);

}  // namespace Content
