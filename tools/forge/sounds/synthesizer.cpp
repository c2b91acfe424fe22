/*
 * Renders a score into two channels of samples. synthesize has play make the samples of a tone,
 * from partials or filtered noise under an envelope, and mixes them in at their time and pan. Echo
 * follows, then the wrapping of a loop, then one gain for both channels. That order matters: the
 * echo's tail must exist before it is wrapped round, and the gain is measured on the finished
 * sound.
 */
#include "forge/sounds/synthesizer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <span>

namespace {

using Samples = std::vector<float>;
constexpr double TURN = 2 * std::numbers::pi;
// Seconds in which an echo falls to a thousandth; the sound grows by as much to hold the tail.
constexpr double ECHO_TIME = 1.2;
constexpr int BLOCK = 32;  // samples for which pitch and envelope are worked out at once

struct Partial {
  double multiple, level, fading;  // by a factor of e so many times a second
};

// The overtones of a voice, stressed round the two resonances of a vowel.
std::vector<Partial> vowel(double pitch, double first, double second) {
  std::vector<Partial> partials;
  // At 220 Hz this gives 14 overtones, up to 3080 Hz; from 3200 Hz on there are none, and the tone
  // is silent.
  for (int n = 1; n * pitch < 3200; ++n) {
    // 1 at the resonance and a half 110 Hz away from it. The levels are worked out for the
    // starting pitch, so in a glide the resonances move along.
    const auto near = [&](double resonance) { return 1 / (1 + std::pow((n * pitch - resonance) / 110, 2)); };
    partials.push_back({double(n), 0.35 / (n * n) + 0.6 * near(first) + 0.25 * near(second), 0});
  }
  return partials;
}

std::vector<Partial> partialsOf(const Tone& tone) {
  switch (tone.wave) {
    case Wave::Triangle:
      // The odd overtones at about 1/9 and 1/25 with alternating signs, the beginning of a
      // triangle's series.
      return {{1, 1, 0}, {3, -0.11, 0}, {5, 0.04, 0}};
    case Wave::Pluck:
      return {{1, 1, 3}, {2, 0.4, 5}, {3, 0.2, 8}, {4, 0.08, 12}};
    case Wave::Bell:
      return {{1, 1, 2.6}, {2, 0.25, 4}, {4.01, 0.16, 9}, {5.43, 0.05, 16}};
    case Wave::Flute:
      return {{1, 1, 0.25}, {2, 0.22, 0.5}, {3, 0.07, 0.8}};
    case Wave::Pad:
      // The two partials next to the pitch beat against each other, at 440 Hz about 1.8 times a
      // second.
      return {{0.998, 0.5, 0}, {1.002, 0.3, 0}, {2.003, 0.16, 0}, {2.996, 0.05, 0}};
    case Wave::Ah:
      return vowel(tone.pitch, 800, 1250);
    case Wave::Oh:
      return vowel(tone.pitch, 480, 850);
    case Wave::Eh:
      return vowel(tone.pitch, 550, 1900);
    default:
      return {{1, 1, 0}};
  }
}

// How long an instrument takes to speak and to fall silent; nothing for the other waves.
std::pair<double, double> attackAndRelease(Wave wave) {
  switch (wave) {
    case Wave::Pluck:
      return {0.004, 0.25};
    case Wave::Bell:
      return {0.003, 0.9};
    case Wave::Flute:
      return {0.05, 0.12};
    case Wave::Pad:
      return {0.35, 0.5};
    default:
      return {0, 0};
  }
}

// An S-curve from 0 to 1 that is level at both ends: 0.25 gives 0.16, 0.5 gives 0.5.
double smooth(double share) {
  share = std::clamp(share, 0.0, 1.0);
  return share * share * (3 - 2 * share);
}

double envelope(const Tone& tone, double time) {
  const auto [attack, release] = attackAndRelease(tone.wave);
  // At least a millisecond, which avoids a click and a division by zero.
  const double rising = smooth(time / std::max({attack, tone.attack, 0.001}));
  // An instrument sounds on beyond its length while it falls silent; timeOf makes room for that.
  if (release > 0) return rising * smooth(1 - (time - tone.length) / release);
  // Other waves are silent by the end of their length. With length 1 and hold 0.6 the level is
  // full until 0.6 s; at 0.8 s, left is 0.5 and the level a quarter.
  const double left = std::clamp((tone.length - time) / std::max(tone.length * (1 - tone.hold), 0.004), 0.0, 1.0);
  return rising * left * left;
}

double pitchAt(const Tone& tone, double time) {
  // Glides by equal ratios: from 200 to 800 Hz it passes 400 Hz halfway. After the length it stays
  // at the end pitch.
  const double glide = std::pow(tone.endPitch / tone.pitch, std::min(time / tone.length, 1.0));
  // Vibrato is in semitones, 5.5 times a second, and grows to its full width over the first
  // quarter of a second.
  return tone.pitch * glide * std::exp2(tone.vibrato / 12 * smooth(time * 4) * std::sin(TURN * 5.5 * time));
}

void addPartial(Samples& samples, const Tone& tone, const Partial& partial, int rate) {
  // Turning the point by a fixed angle spares a sine for each sample. It is carried from block to
  // block, so a change of pitch makes no jump in the wave.
  double x = 1, y = 0;  // a point that turns round the origin
  const auto levelAt = [&](double time) { return partial.level * std::exp(-partial.fading * time); };
  for (std::size_t begin = 0; begin < samples.size(); begin += BLOCK) {
    const double time = double(begin) / rate, step = TURN * pitchAt(tone, time) * partial.multiple / rate;
    // An angle of 3.14 would be half the sample rate, beyond which a partial folds back as a wrong
    // pitch. At 44100 samples a second, 2.8 is about 19650 Hz.
    const double cosine = std::cos(step), sine = std::sin(step), level = step < 2.8 ? levelAt(time) : 0;
    for (float *out = &samples[begin], *end = out + BLOCK; out != end; ++out) {
      const double turned = x * cosine - y * sine;
      y = x * sine + y * cosine, x = turned;
      *out += float(y * level);
    }
  }
}

// White noise through a band filter, at about the level of a tone whatever the band.
void addNoise(Samples& samples, const Tone& tone, int rate) {
  // Seeded from the tone itself, so the same tone gives the same noise in each run.
  auto dice = std::uint32_t(tone.pitch * 31 + tone.length * 9973);
  double low = 0, band = 0;
  const double damping = std::clamp(tone.width * 0.7, 0.02, 1.4);
  for (std::size_t begin = 0; begin < samples.size(); begin += BLOCK) {
    // The limit keeps the filter stable; at 44100 samples a second, a pitch above some 6300 Hz
    // changes nothing more.
    const double step = std::min(TURN * pitchAt(tone, double(begin) / rate) / rate, 0.9);
    // The filter's power grows with step / damping, so this evens it out.
    const double gain = std::sqrt(damping / step);
    for (float *out = &samples[begin], *end = out + BLOCK; out != end; ++out) {
      dice = dice * 1664525 + 1013904223;
      low += step * band;
      band += step * (std::int32_t(dice) / 2147483648.0 - low - damping * band);
      *out += float(band * gain);
    }
  }
}

double timeOf(const Tone& tone) { return tone.length + attackAndRelease(tone.wave).second; }

Samples play(const Tone& tone, int rate) {
  const auto size = std::size_t(std::lround(timeOf(tone) * rate));
  // Rounded up to whole blocks, because the loops over a block write all 32 samples unchecked: 100
  // samples get room for 128 and are cut back at the end.
  Samples samples((size / BLOCK + 1) * BLOCK);
  if (tone.wave == Wave::Noise) addNoise(samples, tone, rate);
  else
    for (const Partial& partial : partialsOf(tone)) addPartial(samples, tone, partial, rate);
  for (std::size_t begin = 0; begin < samples.size(); begin += BLOCK) {
    double level = envelope(tone, double(begin) / rate);
    // The level runs in a straight line between the envelope's values at both ends of a block, so
    // it has no audible steps.
    const double change = (envelope(tone, double(begin + BLOCK) / rate) - level) / BLOCK;
    for (float *out = &samples[begin], *end = out + BLOCK; out != end; ++out, level += change) *out *= float(level);
  }
  samples.resize(size);
  return samples;
}

void mix(Samples& into, std::span<const float> samples, std::size_t at, double level) {
  if (into.size() < at + samples.size()) into.resize(at + samples.size());
  float* out = into.data() + at;
  for (const float sample : samples) *out++ += sample * float(level);
}

// Three echoes that repeat, each time softer and duller.
void addEcho(Samples& samples, double amount, int rate, double spread) {
  samples.resize(samples.size() + std::size_t(ECHO_TIME * rate));
  // A copy, so that the three echoes are fed with the sound alone and not with one another.
  const Samples dry = samples;
  for (const double delay : {0.0797, 0.1133, 0.1571}) {
    Samples line(std::size_t(delay * spread * rate));
    // What is left after one round: 0.63 for the shortest delay, which makes about 15 rounds in
    // ECHO_TIME.
    const auto remains = float(std::pow(0.001, delay / ECHO_TIME));
    float dull = 0, *place = line.data(), *const end = place + line.size(), *out = samples.data();
    for (const float sample : dry) {
      // What was written one delay ago is read here before the next line overwrites it. Following
      // it by 0.4 of the difference takes away some of the treble in each round.
      dull += 0.4f * (*place - dull);
      *place = (sample + dull) * remains;
      *out++ += dull * float(amount);
      if (++place == end) place = line.data();
    }
  }
}

void wrapRound(Samples& samples, std::size_t length) {
  // What rings on past the end sounds at the start, so the loop closes without a gap: with a
  // length of 100, sample 250 is added to sample 50. The length must not be 0.
  for (std::size_t i = length; i < samples.size(); ++i) samples[i % length] += samples[i];
  samples.resize(length);
}

// What brings it to its loudness, as far as nothing clips.
double gainFor(const Recording& recording, const Score& score) {
  // A loop is measured as a whole, anything else by its loudest tenth of a second, so that silence
  // around a short sound doesn't count. Both channels must be equally long.
  const std::size_t size = recording.left.size(), moment = score.loop > 0 ? size : std::size_t(score.rate / 10);
  double peak = 1e-9, loudest = 1e-9;
  for (std::size_t begin = 0; begin < size; begin += moment) {
    double sum = 0;
    for (const Samples* side : {&recording.left, &recording.right})
      for (const float sample : std::span(*side).subspan(begin, std::min(moment, size - begin)))
        sum += sample * sample, peak = std::max(peak, double(std::abs(sample)));
    loudest = std::max(loudest, std::sqrt(sum / double(2 * moment)));
  }
  // A given peak overrides the loudness. Otherwise, with a loudness of 0.17, a loudest moment of
  // 0.1 and a peak of 0.5, 1.7 is wanted but 1.6 taken, which puts the peak at 0.8.
  return score.peak > 0 ? score.peak / peak : std::min(score.loudness / loudest, 0.8 / peak);
}

}  // namespace

Recording synthesize(const Score& score) {
  Recording recording{score.rate};
  std::vector<std::pair<Tone, Samples>> played;  // music repeats its notes
  for (const Placed& placed : score.tones) {
    auto known = std::ranges::find(played, placed.tone, &std::pair<Tone, Samples>::first);
    // Time, level and pan belong to the placing, so notes that differ just in these share their
    // samples. The iterator is taken anew, since growing the vector invalidates the old one.
    if (known == played.end()) known = played.emplace(known, placed.tone, play(placed.tone, score.rate));
    const auto at = std::size_t(std::lround(placed.at * score.rate));
    // Pan lowers the far side and leaves the near one as it is: 0.5 gives 0.5 on the left and 1 on
    // the right.
    mix(recording.left, known->second, at, placed.level * std::min(1.0, 1 - placed.pan));
    mix(recording.right, known->second, at, placed.level * std::min(1.0, 1 + placed.pan));
  }
  for (Samples* side : {&recording.left, &recording.right}) {
    // Slightly longer delays on the right make the echoes of the two channels differ.
    if (score.echo > 0) addEcho(*side, score.echo, score.rate, side == &recording.left ? 1 : 1.09);
    if (score.loop > 0) wrapRound(*side, std::size_t(std::lround(score.loop * score.rate)));
  }
  const auto gain = float(gainFor(recording, score));
  for (Samples* side : {&recording.left, &recording.right})
    for (float& sample : *side) sample *= gain;
  return recording;
}
