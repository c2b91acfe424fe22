#pragma once

struct kv_FishingFactors;

// A cast, a bite and a fight, as the button, the time and the server's answers move them on. It knows neither of these
// itself, so a test can play it:
//   rules.press(angler), rules.Update(0.6), rules.release();  // Phase::Cast: tell the server castResult()
//   rules.hook(120, 0.5);                                     // 120 mm, and a dice for how long it takes to bite
class FishingRules {
 public:
  enum class Phase {
    Ready,    // a press begins to aim
    Aiming,   // the marker sweeps over the bar, and a release casts
    Cast,     // the server draws a fish
    Waiting,  // it comes nearer
    Bite,     // the next press begins the fight
    Fight,
    Ended,  // the server hears of it
    Result  // the catch is shown
  };
  struct Angler {
    double power = 0, lineStrength = 0;
  };

  // The part of the bar that counts as a good cast is in per cent.
  FishingRules(const kv_FishingFactors& factors, int goodPercent);

  void press(const Angler& angler);
  void release();
  void cancel();  // a release that does not cast
  void Update(double elapsed);

  void hook(int size, double dice);  // that fish will bite
  void showResult() { m_phase = Phase::Result; }
  void reset();  // ready for the next cast

  Phase phase() const { return m_phase; }
  int castResult() const { return m_castResult; }  // as CPacket_FISHING_CASTING_REQ has it
  bool isCaught() const { return m_isCaught; }

  // All from 0 to 1. The good and the perfect part lie in the middle of the bar.
  double marker() const;
  double goodPart() const { return m_good; }
  double perfectPart() const { return m_perfect; }
  double fishStrength() const;
  double tension() const;

 private:
  void castAt(double marker);
  void fight(double elapsed);
  void endFight(bool isCaught);

  const kv_FishingFactors& m_factors;
  const double m_good, m_perfect;
  Phase m_phase = Phase::Ready;
  Angler m_angler;
  bool m_isHeld = false, m_isCaught = false;
  int m_castResult = 0, m_size = 0;
  double m_aimed = 0, m_untilBite = 0;  // seconds
  double m_fishPoints = 0, m_tension = 0;
};
