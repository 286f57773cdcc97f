#pragma once

#include <span>
#include <string>

namespace ravelo {

// sounds OUT CACHE FOLDER
// Makes FOLDER/<collection>/<name>.sound into OUT/<collection>/<name>.mp3. A recipe is a few lines of voices
// that sound together:
//
//   # Two soft bells, the second a little later.
//   voice synth 0.5 sine C6 fade q 0.005 0.5 0.45
//   voice at 0.08 synth 0.6 sine G6 fade q 0.005 0.6 0.55 gain -3
//   notes 0.15 at 0.3 synth 0.4 pluck NOTE : C5 E5 - G5
//   all reverb 20
//
// What follows "voice" and "all" are effects of sox, with notes by their names (C5, F#4) where it wants a
// frequency. "notes" plays one voice for each note, a step apart. The sum is brought to full loudness before
// "all", where "gain -6" makes a sound quieter than others.
void makeSounds(std::span<const std::string> arguments);

}  // namespace ravelo
