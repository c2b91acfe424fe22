#pragma once

#include "game/scenes/panel.h"
#include "ui/screens/screen_part.h"

class kv_TweenAnimation;

// The show after a growth step, on a screen with the figure "entity_model" and a mark of success. For its length it
// drives a function from 0 to 1. Then it is complete: the mark gets its effect, the figure another one. After a hold
// comes the one end, which opens what follows; then the screen closes. The back key brings the end at once.
//
// Whatever else closes the screen cancels all that is still to come. The screen's document has no opening animation,
// which would take the place of the show's. A "btn_skip" shows until all is complete, and leads there at once unless
// the screen has given it a handler.
//
//   Reinforce_Cut_UI() : m_cut(kv_Make<CutIn>(*this)) {}
//   void StartCut() {
//     m_cut->start({.ms = 1500,
//                   .mark = "img_success",
//                   .effects = {Vars::REINFORCE_CUT_START, Vars::REINFORCE_CUT_OVER_01, Vars::REINFORCE_CUT_OVER_02},
//                   .progress = [this](double progress) { UpdateCut(progress); },
//                   .complete = [this] { showMark(); },
//                   .end = [this] { openResult(); }});
//   }
class CutIn final : public kv_ScreenPart {
 public:
  struct Effects {
    int running, onMark, complete;  // on the figure, once on the mark, on the figure
  };
  struct Show {
    double ms;
    std::string mark;  // the custom id of its control
    Effects effects;
    kv_Call<double> progress;
    kv_Call<> complete;
    kv_Call<> end;
    bool holds = true;  // else it stays complete until somebody calls end()
  };

  explicit CutIn(kv_CoreLayerUI& screen);  // gives it the back key, and lets no press past it
  ~CutIn() override;
  void dispose() override;

  void start(Show show);  // also before the screen is active
  void skip();            // to the moment when it is complete
  void end();
  bool isRunning() const { return m_phase == RUNNING; }  // until it is complete

 private:
  enum Phase { IDLE, RUNNING, HOLDING };

  void onAnimationOver();
  void complete();
  void cancel();
  void onClosed() override;
  kv_CoreControl* control(std::string_view customId) const;
  kv_CoreControl* figure() const { return control("entity_model"); }
  kv_CoreControl* mark() const { return control(m_show.mark); }

  Show m_show{};
  kv_Ref<kv_TweenAnimation> m_tween;
  Phase m_phase = IDLE;
  int m_runningEffect = -1;
  kv_Ref<kv_IBase> m_hold;  // owns the calls that end it
};

// "label_progress" in percent, and the two halves of the gauge, "img_progress_left" and "img_progress_right".
void showCutProgress(const qd_UIDataSettingHelper::Panel& panel, double progress);

// Plays an effect in the middle of a control, and loads it first if need be. Nothing for none.
int playInMiddle(kv_CoreControl* owner, int effectKey, int depthType, bool repeats);
