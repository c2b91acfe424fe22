#pragma once

#include <string>
#include <string_view>
#include <vector>

// Makes sounds out of tones. Times are seconds, pitches hertz, and the same tones always give the same samples.

enum class Wave { Sine, Triangle, Pluck, Bell, Flute, Pad, Noise, Ah, Oh, Eh };

struct Tone {
  Wave wave = Wave::Sine;
  double pitch = 440, endPitch = 440;  // it glides between them; noise is filtered round them
  double length = 0.2;                 // instruments ring on after it
  double attack = 0.004;
  double hold = 0;     // the share of the length for which other waves keep their level before they die away
  double width = 1;    // of the noise's filter, in octaves
  double vibrato = 0;  // in semitones
  bool operator==(const Tone&) const = default;
};

struct Placed {
  Tone tone;
  double at = 0, level = 1, pan = 0;
};

struct Score {
  std::vector<Placed> tones;
  int rate = 32000;
  double loop = 0;        // its length if it loops: what rings on after that sounds at its start
  double echo = 0;        // how much of a room is heard
  double loudness = 0.1;  // the mean square's root of a loop, or of a short sound's loudest moment
  double peak = 0;        // if set, instead of the loudness
};

struct Recording {
  int rate = 0;
  std::vector<float> left, right;  // from -1 to 1
};

Recording synthesize(const Score& score);

// With the encoder's info frame, so that it decodes to its exact length.
std::string encodeMp3(const Recording& recording);
