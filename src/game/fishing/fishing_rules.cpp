/*
 * Moves a cast from the first press to its end as a state machine. The button and Update carry it
 * through aiming, the bite and the fight, while hook and showResult bring in the server's answers.
 * A button input that does not fit the phase leaves the phase alone, but hook and showResult set
 * it unasked, so their caller must check it first.
 */
#include "game/fishing/fishing_rules.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "data/tables/world/fishing_factors.h"
#include "protocol/messages/fishing_messages.h"

namespace {

using Cast = CPacket_FISHING_CASTING_REQ;

// Factors come from a file that may lack them.
double usable(double value) { return std::isfinite(value) ? std::max(value, 0.0) : 0; }
double partOf(double value, double whole) { return whole > 0 ? std::clamp(value / whole, 0.0, 1.0) : 0; }

// Nothing left takes no time, even at zero speed; anything else at zero speed takes for ever, and
// so never comes first in a fight.
double secondsFor(double amount, double perSecond) {
  if (amount <= 0) return 0;
  return perSecond > 0 ? amount / perSecond : std::numeric_limits<double>::infinity();
}

}  // namespace

// The factors are kept by reference and must outlive the rules. The perfect part is a share of the
// good one and never wider: 40 per cent and a factor of 0.25 give 0.4 and 0.1.
FishingRules::FishingRules(const kv_FishingFactors& factors, int goodPercent)
    : m_factors(factors),
      m_good(std::clamp(goodPercent / 100.0, 0.0, 1.0)),
      m_perfect(m_good * std::min(usable(factors.CASTINGGAUGE_GOOD_TO_PERFECT), 1.0)) {}

// The other values may stay, because each is set anew before its phase uses it.
void FishingRules::reset() {
  m_phase = Phase::Ready;
  m_isHeld = false;
}

// --- The button ---

void FishingRules::press(const Angler& angler) {
  if (m_phase == Phase::Ready) {
    m_phase = Phase::Aiming;
    m_aimed = 0;
  } else if (m_phase == Phase::Bite) {
    m_phase = Phase::Fight;
    m_angler = {usable(angler.power), usable(angler.lineStrength)};
    m_fishPoints = m_size * usable(m_factors.SIZECONSTANT_FISHHP);
    m_tension = 0;
  }
  // A press in a fight that already runs reels again. The angler's stats stay those of the fight's
  // first press.
  m_isHeld = m_phase == Phase::Fight;
}

void FishingRules::release() {
  m_isHeld = false;
  if (m_phase == Phase::Aiming) castAt(marker());
}

void FishingRules::cancel() {
  m_isHeld = false;
  if (m_phase == Phase::Aiming) m_phase = Phase::Ready;
}

// --- Time ---

void FishingRules::Update(double elapsed) {
  if (m_phase == Phase::Aiming) {
    m_aimed += elapsed;
    // Without a release the cast falls on the very end of the bar, a miss unless the good part
    // fills it.
    if (m_aimed >= usable(m_factors.CASTINGGAUGE_DURATION)) castAt(0);
  } else if (m_phase == Phase::Waiting) {
    m_untilBite -= elapsed;
    if (m_untilBite <= 0) m_phase = Phase::Bite;
  } else if (m_phase == Phase::Fight) {
    fight(elapsed);
  }
}

// The marker goes over the bar and back once: 0.5 after a quarter of the time, 1 after half, and 0
// at the end.
double FishingRules::marker() const {
  return 1 - std::abs(1 - 2 * partOf(m_aimed, usable(m_factors.CASTINGGAUGE_DURATION)));
}

void FishingRules::castAt(double marker) {
  // Doubled, the distance compares with the width of a centred part. A marker at 0.6 is 0.2 off,
  // which is good where the parts are 0.4 and 0.1.
  const double offMiddle = 2 * std::abs(marker - 0.5);
  m_castResult = offMiddle <= m_perfect ? Cast::PERFECT : offMiddle <= m_good ? Cast::GOOD : Cast::MISS;
  m_phase = Phase::Cast;
}

void FishingRules::hook(int size, double dice) {
  const double soonest = usable(m_factors.HOOK_DURATION_MIN), latest = usable(m_factors.HOOK_DURATION_MAX);
  m_size = std::max(size, 0);
  // With bounds of 2 and 6 seconds, a dice of 0.5 gives 4.
  m_untilBite = soonest + dice * (latest - soonest);
  m_phase = Phase::Waiting;
}

// What would come first within the time ends the fight, so that the frame rate decides nothing.
void FishingRules::fight(double elapsed) {
  // Letting go slackens the line, but the fish gets no strength back.
  if (!m_isHeld) {
    m_tension -= elapsed * m_angler.lineStrength * usable(m_factors.FIGHT_UNREEL_TENSION_RATIO);
    m_tension = std::max(m_tension, 0.0);
    return;
  }
  const double damage = m_angler.power * usable(m_factors.FIGHT_DAMAGE_USERPOWER_RATIO);
  const double strain = m_size * usable(m_factors.SIZECONSTANT_FISHPOWER) * usable(m_factors.FIGHT_REEL_TENSION_RATIO);
  const double untilCaught = secondsFor(m_fishPoints, damage);
  const double untilLost = secondsFor(m_angler.lineStrength - m_tension, strain);
  // With 30 points left, a damage of 10 a second and 2 seconds until the line gives, a frame of 5
  // seconds counts only 2: the fish is lost with 10 points left.
  const double passed = std::min({elapsed, untilCaught, untilLost});
  m_fishPoints -= passed * damage;
  m_tension += passed * strain;
  // The comparison is exact because min returns one of its values unchanged. A tie goes to the
  // player.
  if (passed == untilCaught) endFight(true);
  else if (passed == untilLost) endFight(false);
}

void FishingRules::endFight(bool isCaught) {
  m_isCaught = isCaught;
  m_isHeld = false;
  m_phase = Phase::Ended;
}

double FishingRules::fishStrength() const {
  return partOf(m_fishPoints, m_size * usable(m_factors.SIZECONSTANT_FISHHP));
}
double FishingRules::tension() const { return partOf(m_tension, m_angler.lineStrength); }
