#include <cmath>
#include <future>
#include <iterator>
#include <map>
#include <optional>
#include <span>

#include "forge/format.h"
#include "forge/lines.h"
#include "forge/sounds/synthesizer.h"

// A source lists sounds, each of which becomes NAME.mp3. All take echo=0…1 and level=, a factor of their kind's
// loudness. A pitch is a note (C4, F#5, Bb3) or hertz.
//
//   effect NAME            tones follow, on this line after a colon or on lines of their own
//   ambience NAME seconds=12     the same, as a loop
//     WAVE PITCH[>PITCH] at= length= attack= hold= width= vibrato= level= pan= times= every=
//   piece NAME tempo=96 beats=4  a loop; a jingle is played once
//     WAVE level= pan= | C5 - E5 . | C4+E4+G4 |
//
// The notes of a bar share it evenly; "-" holds one and "." rests. A line that begins with "|" goes on with the voice
// above, and a short voice is repeated. The waves are listed below.

namespace {

const std::map<std::string, Wave> WAVES = {{"sine", Wave::Sine},   {"triangle", Wave::Triangle},
                                           {"noise", Wave::Noise}, {"pluck", Wave::Pluck},
                                           {"bell", Wave::Bell},   {"flute", Wave::Flute},
                                           {"pad", Wave::Pad},     {"ah", Wave::Ah},
                                           {"oh", Wave::Oh},       {"eh", Wave::Eh}};

// Music stays below the effects, and ambience below the music.
const std::map<std::string, double> LOUDNESS = {
    {"effect", 0.17}, {"jingle", 0.15}, {"piece", 0.07}, {"ambience", 0.02}};

std::optional<double> numberOf(const std::string& text) {
  char* end = nullptr;
  const double number = std::strtod(text.c_str(), &end);
  return text.empty() || *end || !std::isfinite(number) ? std::nullopt : std::optional(number);
}

std::optional<double> pitchOf(const std::string& text) {
  const auto semitone = std::string_view("C D EF G A B").find(text[0]);
  if (semitone == std::string_view::npos || text.size() < 2) {
    const auto hertz = numberOf(text);
    return hertz >= 20 ? hertz : std::nullopt;
  }
  const int sign = (text[1] == '#') - (text[1] == 'b');
  const auto octave = numberOf(text.substr(sign ? 2 : 1));
  if (!octave) return {};
  return 440 * std::exp2(*octave - 4 + (double(semitone) + sign - 9) / 12);
}

// Reads NAME=NUMBER up to the end of the line, a colon or a bar line. Only a pan may be negative.
bool readSettings(std::istream& words, const std::map<std::string, double*>& settings) {
  for (std::string word; (words >> std::ws).peek() != '|' && words >> word && word != ":";) {
    const auto sign = word.find('=');
    const auto setting = settings.find(word.substr(0, sign));
    const auto number = sign == word.npos ? std::nullopt : numberOf(word.substr(sign + 1));
    if (setting == settings.end() || !number || (*number < 0 && setting->first != "pan")) return false;
    *setting->second = *number;
  }
  return true;
}

struct Voice {
  Placed sound;
  std::vector<Placed> notes;
  int bars = 0;
  std::size_t sounding = 0;  // the last notes, which "-" holds
};

class Sound {
 public:
  bool readHead(const std::string& kind, std::istream& words) {
    double level = 1, tempo = 100, beats = 4, rate = m_score.rate;
    m_isMusic = kind == "piece" || kind == "jingle", m_isPiece = kind == "piece";
    if (!(words >> name) || !readSettings(words, {{"echo", &m_score.echo},
                                                  {"level", &level},
                                                  {"peak", &m_score.peak},
                                                  {"rate", &rate},
                                                  {"seconds", &m_score.loop},
                                                  {"tempo", &tempo},
                                                  {"beats", &beats}}))
      return false;
    if (tempo == 0 || beats == 0 || (kind == "ambience") != (m_score.loop > 0)) return false;
    m_score.loudness = LOUDNESS.at(kind) * level, m_score.rate = int(rate), m_barTime = beats * 60 / tempo;
    std::string wave;
    return !(words >> wave) || readLine(wave, words);
  }

  bool readLine(const std::string& first, std::istream& words) {
    if (first == "|") return !m_voices.empty() && readBars(m_voices.back(), words);
    const auto wave = WAVES.find(first);
    return wave != WAVES.end() && (m_isMusic ? readVoice(wave->second, words) : readTone(wave->second, words));
  }

  Score score() const {
    Score score = m_score;
    int bars = 0;
    for (const Voice& voice : m_voices) bars = std::max(bars, voice.bars);
    for (const Voice& voice : m_voices) {
      if (bars % voice.bars) throw std::runtime_error(fmt::format("a voice has {} of its {} bars", voice.bars, bars));
      for (int bar = 0; bar < bars; bar += voice.bars)
        for (Placed note : voice.notes) note.at += bar * m_barTime, score.tones.push_back(note);
    }
    if (score.tones.empty()) throw std::runtime_error("it has no tones");
    if (m_isPiece) score.loop = bars * m_barTime;
    return score;
  }

  std::string name;

 private:
  bool readTone(Wave wave, std::istream& words) {
    std::string glide;
    words >> glide;
    const auto arrow = glide.find('>');
    const auto from = pitchOf(glide.substr(0, arrow)),
               to = arrow == glide.npos ? from : pitchOf(glide.substr(arrow + 1));
    if (!from || !to) return false;
    Placed placed{{wave, *from, *to}};
    Tone& tone = placed.tone;
    double times = 1, every = 0;
    if (!readSettings(words, {{"at", &placed.at},
                              {"length", &tone.length},
                              {"attack", &tone.attack},
                              {"hold", &tone.hold},
                              {"width", &tone.width},
                              {"vibrato", &tone.vibrato},
                              {"level", &placed.level},
                              {"pan", &placed.pan},
                              {"times", &times},
                              {"every", &every}}))
      return false;
    for (int i = 0; i < times; ++i, placed.at += every) m_score.tones.push_back(placed);
    return tone.length > 0;
  }

  bool readVoice(Wave wave, std::istream& words) {
    Voice& voice = m_voices.emplace_back(Voice{{{.wave = wave, .vibrato = wave == Wave::Flute ? 0.12 : 0}}});
    std::string barLine;
    return readSettings(words, {{"level", &voice.sound.level}, {"pan", &voice.sound.pan}}) && words >> barLine &&
           readBars(voice, words) && voice.bars > 0;
  }

  bool readBars(Voice& voice, std::istream& words) {
    for (std::string text; std::getline(words >> std::ws, text, '|'); ++voice.bars) {
      std::istringstream bar(text);
      const std::vector<std::string> steps(std::istream_iterator<std::string>(bar), {});
      const double length = m_barTime / double(steps.size());
      for (double at = voice.bars * m_barTime; const std::string& step : steps) {
        if (!readStep(voice, step, at, length)) return false;
        at += length;
      }
    }
    return true;
  }

  static bool readStep(Voice& voice, const std::string& step, double at, double length) {
    if (step == "-") {
      for (Placed& note : std::span(voice.notes).last(voice.sounding)) note.tone.length += length;
      return true;
    }
    voice.sounding = 0;
    std::istringstream chord(step == "." ? "" : step);
    for (std::string name; std::getline(chord, name, '+'); ++voice.sounding) {
      const auto pitch = pitchOf(name);
      if (!pitch) return false;
      Placed& note = voice.notes.emplace_back(voice.sound);
      note.at = at, note.tone.length = length, note.tone.pitch = note.tone.endPitch = *pitch;
    }
    return true;
  }

  Score m_score;
  bool m_isMusic = false, m_isPiece = false;
  double m_barTime = 0;
  std::vector<Voice> m_voices;
};

}  // namespace

void forgeSounds(const std::string& source, const std::string& folder) {
  std::vector<Sound> sounds;
  forEachLine(source, [&](const std::string& first, std::istream& words) {
    if (LOUDNESS.contains(first)) return sounds.emplace_back().readHead(first, words);
    return !sounds.empty() && sounds.back().readLine(first, words);
  });
  std::vector<std::future<std::string>> files;
  for (const Sound& sound : sounds)
    files.push_back(std::async(std::launch::async, [&sound] { return encodeMp3(synthesize(sound.score())); }));
  for (auto file = files.begin(); const Sound& sound : sounds) try {
      writeOrThrow(fmt::format("{}/{}.mp3", folder, sound.name), (file++)->get());
    } catch (const std::runtime_error& error) {
      throw std::runtime_error(fmt::format("{}: {}: {}", source, sound.name, error.what()));
    }
}
