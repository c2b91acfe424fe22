/*
 * Turns one element of an effect's source into the layers that the engine plays, with keys for
 * place, size, turn, colour and light. The element's attributes are checked first, then a Course
 * reads its lists of values once and fills the keys of each layer made from it. A plain layer or
 * an owner gives one layer, a burst one for each piece in each variant, scattered by dice that
 * start from the seed. Wrong names, numbers or times end in a std::runtime_error.
 */
#include "forge/effects/effect_layers.h"

#include <fmt/format.h>

#include <algorithm>
#include <numbers>
#include <set>

#include "base/maths/numbers.h"
#include "forge/dice.h"
#include "forge/source_file.h"

namespace {

// These lists are what allowAttributes gets to see, so an attribute that the code learns to read
// must be named here too.
constexpr std::string_view OF_ALL = "begin end tint ease x y scale scaleX scaleY turn alpha flash";
constexpr std::string_view OF_PICTURES = "show blend";
constexpr std::string_view OF_BURSTS = "count reach fall spread toward area flat spin aim stagger";
constexpr int CURVE_STEPS = 12;

// Values that spread evenly over a time from 0 to 1.
class Track {
 public:
  // A missing or empty list becomes the one default value. So m_values is never empty, which
  // steps() and at() rely on.
  Track(pugi::xml_node element, const char* name, double otherwise) {
    for (const std::string& word : wordsOf(element, name)) {
      m_values.push_back(kv_TextNumber(word));
      if (!std::isfinite(m_values.back())) throw std::runtime_error(fmt::format("{}: {} is no number", name, word));
    }
    if (m_values.empty()) m_values.push_back(otherwise);
  }

  int steps() const { return int(m_values.size()) - 1; }
  double at(double time) const {  // it goes on beyond its ends, for easings that overshoot
    if (steps() == 0) return m_values[0];
    // The values 1 1 0 have two steps: time 0.75 gives 1.5, so step 1, halfway from 1 to 0, which
    // is 0.5. Only the step is clamped: 0.4 1.4 at time 1.1 goes on to 1.5. A single value has
    // returned already, as the upper bound would be below the lower one.
    const double step = std::clamp(std::floor(time * steps()), 0.0, steps() - 1.0);
    return std::lerp(m_values[std::size_t(step)], m_values[std::size_t(step) + 1], time * steps() - step);
  }

 private:
  std::vector<double> m_values;
};

// What makes one piece of a burst differ from the others.
struct Piece {
  // The defaults describe a piece that changes nothing, and layers outside a burst are filled with
  // just that.
  Point start{0, 0}, way{0, 0};
  double fall = 0, size = 1, turn = 0, spin = 0;
  double begin = 0, end = 1;  // shares of the burst's time
};

// Null stands for linear, which lets fill() do without the extra keys of a curve. Bursts are known
// by their count and slow down unless told otherwise.
kv_Easing easingOf(pugi::xml_node element) {
  const char* name = element.attribute("ease").as_string(element.attribute("count") ? "easeOut" : "linear");
  if (name == kv_Transitions::LINEAR) return nullptr;
  if (const kv_Easing easing = kv_Transitions::getTransition(name)) return easing;
  throw std::runtime_error(fmt::format("no such easing: {}", name));
}

// The tracks of an element, made into keys.
class Course {
 public:
  Course(pugi::xml_node element, int effectMs)
      : m_element(element),
        m_begin(numberOr(element, "begin", 0)),
        m_end(numberOr(element, "end", effectMs)),
        m_ease(easingOf(element)) {
    // The end defaults to the effect's, so a begin at or after that is refused even when no end is
    // given.
    if (m_begin < 0 || m_end <= m_begin || m_end > effectMs)
      throw std::runtime_error(fmt::format("{} to {} is no time within its {} ms", m_begin, m_end, effectMs));
  }

  // `unit` is the size of one of the layer's pixels.
  void fill(kv_SeqEff_Layer& layer, const Piece& piece, double unit) const {
    layer.beginMs = int(std::lerp(m_begin, m_end, piece.begin));
    layer.endMs = int(std::lerp(m_begin, m_end, piece.end));
    // Cutting to whole milliseconds can make begin and end equal, and the span is a divisor below.
    const int span = std::max(layer.endMs - layer.beginMs, 1);
    // The set sorts the times and merges equal ones, since lists of different lengths share the
    // keys. With a span of 300, lists of three and four values give 0, 100, 150, 200 and 300.
    std::set<int> times{0};
    const auto addSteps = [&](int steps) {
      for (int step = 1; step <= steps; ++step) times.insert(span * step / steps);
    };
    for (const Track* track : {&m_x, &m_y, &m_scale, &m_scaleX, &m_scaleY, &m_turn, &m_alpha, &m_flash})
      addSteps(track->steps());
    // Straight motion needs only its two ends, but an easing or a fall bends the way between them.
    // At least one step is added, so there is always a key at the end of the span.
    addSteps(m_ease || piece.fall != 0 ? CURVE_STEPS : 1);
    for (const int ms : times) layer.keys.push_back({layer.beginMs + ms, poseAt(double(ms) / span, piece, unit)});
  }

 private:
  // Place, size and turn follow the eased time, while alpha, flash, spin and fall keep to the
  // plain one. The fall grows with the square of time: 20 has sunk by 5 at half time.
  kv_SeqEffPose poseAt(double time, const Piece& piece, double unit) const {
    const auto tidy = [](double value) { return float(kv_Round(value * 1000) / 1000); };
    const double eased = m_ease ? m_ease(time) : time, size = m_scale.at(eased) * piece.size * unit;
    const float flash = tidy(m_flash.at(time));
    return {.x = tidy(m_x.at(eased) + piece.start.x + piece.way.x * eased),
            .y = tidy(m_y.at(eased) + piece.start.y + piece.way.y * eased + piece.fall * time * time),
            .scaleX = tidy(m_scaleX.at(eased) * size),
            .scaleY = tidy(m_scaleY.at(eased) * size),
            .degrees = tidy(m_turn.at(eased) + piece.turn + piece.spin * time),
            .alpha = tidy(m_alpha.at(time)),
            .addRed = flash,
            .addGreen = flash,
            .addBlue = flash};
  }

  // Members are initialised in the order they are declared, so this has to stay ahead of the
  // tracks that read it.
  const pugi::xml_node m_element;
  const double m_begin, m_end;
  const kv_Easing m_ease;
  const Track m_x{m_element, "x", 0}, m_y{m_element, "y", 0}, m_turn{m_element, "turn", 0};
  const Track m_scale{m_element, "scale", 1}, m_scaleX{m_element, "scaleX", 1}, m_scaleY{m_element, "scaleY", 1};
  const Track m_alpha{m_element, "alpha", 1}, m_flash{m_element, "flash", 0};
};

// Each piece has its own slice of the spread, so that no side stays empty.
Piece scatter(pugi::xml_node burst, int index, int count, Dice& dice) {
  const auto [width, height] = burst.attribute("area") ? numbersOf<2>(burst, "area") : std::array{0.0, 0.0};
  // Of 4 pieces, the one with index 1 gets a slice from -0.2125 to -0.0375, which is -76.5 to
  // -13.5 degrees of a full circle. The margins keep neighbours at least 0.3 of a slice apart.
  const double slice = (index + dice.between(0.15, 0.85)) / count - 0.5;
  const double degrees = numberOr(burst, "toward", 0) + numberOr(burst, "spread", 360) * slice;
  const double reach = numberOr(burst, "reach", 0) * dice.between(0.6, 1), angle = degrees * std::numbers::pi / 180;
  // Each piece lasts for 1 - stagger of the time, so the limit of 0.9 leaves it a tenth at least.
  const double stagger = std::clamp(numberOr(burst, "stagger", 0), 0.0, 0.9);
  // A braced list is evaluated from left to right, so the dice are thrown in a fixed order.
  // Another throw in here would change the pieces that follow for the same seed.
  Piece piece{.start = {width * slice, dice.within(height / 2)},
              .way = {reach * std::cos(angle), reach * std::sin(angle) * numberOr(burst, "flat", 1)},
              .fall = numberOr(burst, "fall", 0),
              .size = dice.between(0.75, 1.15),
              .turn = burst.attribute("aim").as_bool() ? degrees : 0,
              .spin = dice.within(numberOr(burst, "spin", 0)),
              .begin = index == count / 2 ? stagger : dice.between(0, stagger)};  // one lasts to the end
  piece.end = std::min(1.0, piece.begin + (1 - stagger));
  return piece;
}

kv_SeqEff_Layer pictureLayer(pugi::xml_node element, const EffectStock& stock) {
  const std::string_view name = element.attribute("show").value(),
                         mode = element.attribute("blend").as_string("Normal");
  const auto found = stock.pictures.find(name);
  if (found == stock.pictures.end()) throw std::runtime_error(fmt::format("no such picture: {}", name));
  const std::uint32_t blend = kv_BlendMode::toUint(mode);
  if (blend < kv_BlendMode::Normal || blend >= kv_BlendMode::MAX)
    throw std::runtime_error(fmt::format("no such blend mode: {}", mode));
  const auto& [material, cell, pivot] = found->second;
  // Our pictures have their shape in their alpha, at which the engine's Additive does not look.
  return {.materialPath = material,
          .pivotX = float(pivot.x),
          .pivotY = float(pivot.y),
          .firstCell = cell,
          .blend = blend == kv_BlendMode::Additive ? int(kv_BlendMode::AlphaAdditive) : int(blend)};
}

}  // namespace

// The default serves only when the attribute is missing. An empty one still goes to numbersOf.
double numberOr(const pugi::xml_node& element, const char* name, double otherwise) {
  return element.attribute(name) ? numbersOf<1>(element, name)[0] : otherwise;
}

// Sets the colour in keys that exist already, so a layer must be filled before. Channels become
// shares in thousandths: 128 / 0.255 is about 502, which gives 0.502.
void tint(kv_SeqEff_Layer& layer, std::uint32_t rgb) {
  const auto channel = [rgb](int shift) { return float(kv_Round((rgb >> shift & 0xFF) / 0.255) / 1000); };
  for (kv_SeqEffKey& key : layer.keys)
    key.pose.red = channel(16), key.pose.green = channel(8), key.pose.blue = channel(0);
}

std::vector<EffectLayer> effectLayers(const pugi::xml_node& element, const EffectStock& stock, int effectMs,
                                      std::uint32_t seed) {
  const std::string_view kind = element.name();
  const bool isOwner = kind == "owner", isBurst = kind == "burst";
  if (!isOwner && !isBurst && kind != "layer") throw std::runtime_error(fmt::format("an effect has no <{}>", kind));
  allowAttributes(element, fmt::format("{} {} {}", OF_ALL, isOwner ? "" : OF_PICTURES, isBurst ? OF_BURSTS : ""));
  const Course course(element, effectMs);
  const std::vector<std::string> tints = wordsOf(element, "tint");

  std::vector<EffectLayer> layers;
  const auto add = [&](const Piece& piece, int variants) {
    kv_SeqEff_Layer layer = isOwner ? kv_SeqEff_Layer{.type = kv_SeqEff_Layer::OWNER} : pictureLayer(element, stock);
    layer.variants = variants;
    // Pictures hold Sketch::SCALE pixels to a unit, so their scale is divided by it. The owner is
    // no such picture and keeps its own size.
    course.fill(layer, piece, isOwner ? 1 : 1.0 / Sketch::SCALE);
    // The number of layers so far picks the tint, so this has to come before the push_back. It
    // runs on across variants: with 3 pieces and 2 tints, the second variant begins with the
    // second tint.
    if (!tints.empty()) tint(layer, Sketch::color(tints[layers.size() % tints.size()], stock.palette));
    layers.push_back({std::move(layer), !tints.empty()});
  };
  if (!isBurst) return add({}, kv_SeqEff_Layer::EVERY_VARIANT), layers;

  const int count = kv_ToInt(numbersOf<1>(element, "count")[0]);
  // All variants draw from the same dice, one after the other, and so differ from each other,
  // while the same seed repeats the whole burst.
  Dice dice(seed);
  // Each piece belongs to one variant, named by its bit: 1, 2, 4 and so on. A count of 0 gives no
  // layers, and scatter() never divides by it.
  for (int variant = 0; variant < kv_SeqEff_Layer::VARIANTS; ++variant)
    for (int index = 0; index < count; ++index) add(scatter(element, index, count, dice), 1 << variant);
  return layers;
}
