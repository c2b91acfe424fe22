/*
 * Turns the child elements of an action into signals, a lunge and a mover on a
 * kv_ModelFile::Action. readDeeds first makes blocks and hits from the action's attributes, then
 * readChildren finds the reader of a child in DEEDS and calls it. That order is needed: a missile
 * changes hits that are there already, and a dash or leap checks its block against the list.
 * Sounds, effects and shakes add up, while a later lunge, mover or missile replaces an earlier
 * one.
 */
#include "forge/figures/deeds.h"

#include <fmt/format.h>

#include <algorithm>
#include <numbers>

#include "base/maths/numbers.h"
#include "base/time/transitions.h"
#include "forge/source_file.h"

namespace {

using Action = kv_ModelFile::Action;

constexpr int UNTIL_PLAY_NEXT = -1;
constexpr int SHAKE_STEP_MS = 50;

double number(pugi::xml_node deed, const char* name, double otherwise = 0) {
  return deed.attribute(name).as_double(otherwise);
}

std::vector<int> timesOf(pugi::xml_node element, const char* name) {
  std::vector<int> times;
  for (const std::string& word : wordsOf(element, name)) times.push_back(kv_LeadingInt(word));
  return times;
}

// times is the name of the attribute. Each time listed in it gets a signal of its own with a copy
// of the same body, for all directions.
void addSignals(pugi::xml_node element, const char* times, const kv_Signal::Body& body, Action& action) {
  for (const int ms : timesOf(element, times))
    action.signals.push_back({.dir = kv_eDIR::ALL, .OffsetMs = ms, .body = body});
}

void readSound(pugi::xml_node sound, Action& action) {
  addSignals(sound, "at", kv_Signal_PlaySound{sound.attribute("id").as_uint()}, action);
}

void readEffect(pugi::xml_node effect, Action& action) {
  const bool isBehind = effect.attribute("depth").value() == std::string_view("back");
  addSignals(effect, "at",
             kv_Signal_PlayEffect{.effect = effect.attribute("key").as_int(),
                                  .depth = isBehind ? DepthType::back : DepthType::front,
                                  .hue = number(effect, "hue"),
                                  .mirroring = true},
             action);
}

void readShake(pugi::xml_node shake, Action& action) {
  // Whole steps only: 150 ms make 3, and a rest below 50 ms is dropped.
  const int steps = shake.attribute("ms").as_int() / SHAKE_STEP_MS;
  addSignals(shake, "at", kv_Signal_PlayShaking{true, true, number(shake, "power"), steps}, action);
}

void readMissile(pugi::xml_node source, Action& action) {
  // Up is negative z, so a height of 40 becomes -40. Source and target get the same offset, so the
  // target point is raised as much as the start.
  const kv_Vector3D above{0, 0, -number(source, "height")};
  const kv_Signal_Missile missile{.m_fScalingZ = 0,
                                  .m_fVeloc = number(source, "speed"),
                                  .m_fForce = number(source, "force"),
                                  .m_fDampping = 0,
                                  .m_doing_effect = source.attribute("effect").as_int(),
                                  .m_shadow_effect = source.attribute("shadow").as_int(),
                                  .m_ending_effect = source.attribute("end").as_int(),
                                  .m_doing_hue = number(source, "hue"),
                                  .m_ending_hue = number(source, "hue"),
                                  .m_bGuidedType = source.attribute("guided").as_bool(),
                                  .m_ld_offsetX = -number(source, "ahead"),
                                  .m_vSourceOffset = above,
                                  .m_vTargetOffset = above};
  // A missile makes no signal of its own but goes into the hits that readDeeds has added; without
  // hits it changes nothing. A second one overwrites the first whole, with defaults for what it
  // leaves out.
  for (kv_Signal& signal : action.signals)
    if (auto* hit = std::get_if<kv_Signal_DamageEvent>(&signal.body)) hit->m_pSignal = missile;
}

// It starts fast and comes to rest.
kv_MassData stride(pugi::xml_node lunge, const char* name, double sign) {
  // Even braking: a start at 2s / T, slowed by 2s / T², covers s in the time T and ends at speed
  // 0. From 200 to 300 ms with a share of 0.5 that is 10 a second, slowed by 100 a second squared:
  // 10 * 0.1 - 50 * 0.01 = 0.5.
  const std::vector<int> times = timesOf(lunge, name);
  // A later end also keeps seconds above 0, by which the rates are divided.
  if (times.size() != 2 || times[0] >= times[1])
    throw std::runtime_error(fmt::format("a lunge's {} needs a begin and a later end", name));
  const double seconds = (times[1] - times[0]) / 1000.0;
  const double share = sign * number(lunge, "share"), units = sign * number(lunge, "units");
  return {.StartTime = times[0] / 1000.0,
          .Duration = seconds,
          .DistanceRate = share,
          .DistanceAbs = units,
          .LengthVelRate_XY = 2 * share / seconds,
          .LengthVelAbs_XY = 2 * units / seconds,
          .LengthAccRate_XY = -2 * share / (seconds * seconds),
          .LengthAccAbs_XY = -2 * units / (seconds * seconds)};
}

void readLunge(pugi::xml_node lunge, Action& action) {
  // The way back has the same share and units with the opposite sign, so the two cancel out. Both
  // are required, as stride throws without its two times.
  action.mass.emplace().records = {stride(lunge, "out", 1), stride(lunge, "back", -1)};
}

MoverDataBase& readMover(pugi::xml_node source, Action& action) {
  const int block = source.attribute("block").as_int();
  // Blocks count from 0, so three of them allow 0 to 2, and a missing attribute means 0. They come
  // from the action's own blocks, not from those of the one it is like.
  if (block < 0 || block >= std::ssize(action.blocks)) throw std::runtime_error(fmt::format("no block {}", block));
  action.blocks[std::size_t(block)].m_nTotalRepeat = UNTIL_PLAY_NEXT;
  // This drops a mover read before, spins included, so a dash of the action's own takes the place
  // of a leap from the one it is like.
  MoverDataBase& mover = action.mover.emplace();
  mover.m_aniBlockIndex = block;
  for (const pugi::xml_node spin : source.children("spin")) {
    allowAttributes(spin, "degrees until ease");
    const std::string ease = spin.attribute("ease").as_string("linear");
    if (!kv_Transitions::getTransition(ease)) throw std::runtime_error("no such ease: " + ease);
    mover.vecSubData.push_back({.eTweenType = VPhysicsTweenType::Rotate,
                                .endValue = number(spin, "degrees"),
                                .transition = ease,
                                .timeEndRate = number(spin, "until", 1)});
  }
  return mover;
}

void readDash(pugi::xml_node dash, Action& action) {
  readMover(dash, action).kind = MoverLinearData{number(dash, "speed", MoverLinearData().velocity)};
}

void readLeap(pugi::xml_node leap, Action& action) {
  // Degrees in the source become radians: the default of 45 gives 0.785.
  readMover(leap, action).kind = MoverTrajectoryData{.angleRadian = number(leap, "angle", 45) * std::numbers::pi / 180,
                                                     .gravity = number(leap, "gravity", 1),
                                                     .elastic = number(leap, "elastic"),
                                                     .friction = number(leap, "friction")};
}

struct Deed {
  std::string_view name, attributes;
  void (*read)(pugi::xml_node, Action&);
};
// The element's name, the attributes it may have and its reader. A new deed needs a row here, and
// a new attribute must be added to its row, or it is refused before the reader runs.
constexpr Deed DEEDS[] = {{"sound", "at id", readSound},
                          {"effect", "at key depth hue", readEffect},
                          {"shake", "at power ms", readShake},
                          {"missile", "effect shadow end hue speed force guided ahead height", readMissile},
                          {"lunge", "out back share units", readLunge},
                          {"dash", "block speed", readDash},
                          {"leap", "block angle gravity elastic friction", readLeap}};

void readChildren(pugi::xml_node source, Action& action) {
  for (const pugi::xml_node child : source.children()) {
    const std::string_view name = child.name();
    // Keys belong to the motion of the bones and stand among the deeds in the same action.
    if (name == "key") continue;
    const auto deed = std::ranges::find(DEEDS, name, &Deed::name);
    if (deed == std::end(DEEDS)) throw std::runtime_error(fmt::format("an action has no <{}>", name));
    allowAttributes(child, deed->attributes);
    deed->read(child, action);
  }
}

}  // namespace

void readDeeds(const pugi::xml_node& action, const pugi::xml_node& like, Action& entry) {
  int begin = 0;
  // A block begins where the one before it ended: 250 350 600 become 0 to 250, 250 to 350 and 350
  // to 600. Blocks and hits are read from the action alone, so one that is like another has to
  // list its own.
  for (const int end : timesOf(action, "blocks")) entry.blocks.push_back({std::exchange(begin, end), end});
  addSignals(action, "hit", kv_Signal_DamageEvent(), entry);
  try {
    // The same node means that the action is like no other; read twice, its sounds and effects
    // would be there twice. The liked one goes first so that the action's own lunge, mover or
    // missile is the one that stays. If the liked one has a like itself, that is not followed.
    if (like != action) readChildren(like, entry);
    readChildren(action, entry);
  } catch (const std::runtime_error& error) {
    throw std::runtime_error(fmt::format("{}: {}", action.attribute("id").value(), error.what()));
  }
}

void addTimeRecord(kv_ModelFile& model, std::uint32_t animationType, int ms) {
  const kv_ModelTimeData time = kv_ModelTimeData::of(animationType, ms);
  // Actions of other states get no record.
  if (time.modelStateType == ModelStateType::Attack || time.modelStateType == ModelStateType::SkillLaunch)
    model.times.push_back(time);
}
