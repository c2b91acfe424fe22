#pragma once

#include <optional>
#include <vector>

#include "game/scenes/place.h"
#include "protocol/records/fellow_records.h"

// What a new player sees before the home town: an opening scene, the making of a character, two missions with borrowed
// companions, and a movie. It is a layer that shows nothing, and leads from one step to the next:
//   Step_Prologue::StartUpPrologue(Step_Prologue::STEP_FIRST);
//   kv_EngineINST->Enter(Step_Prologue::INST);
//
// It runs twice. The first one ends with the making of the character; the second one begins when the new character's
// data has arrived, or at a later login of a player who has not done both missions.
class Step_Prologue final : public kv_CoreScene {
 public:
  enum : int {
    STEP_NONE = -1,
    STEP_FIRST = 1,
    STEP_MAKING_CHAR,
    STEP_START_Q1,
    STEP_START_Q2,
    STEP_PLAY_PV,
    STEP_FINISH
  };
  static const char* toString(int step);

  Step_Prologue();

  static inline Step_Prologue* INST = nullptr;
  static inline int _iLastStep = STEP_NONE;                          // that is done; it outlives the instance
  static inline bool& isBeginprologue = GamePlace::isBeginprologue;  // one of its own scenes runs

  static void StartUpPrologue(int startStep = STEP_NONE);  // without a step it goes on after the last one
  static bool IsOnPrologue() { return INST && INST->m_iRunningStep != STEP_NONE; }
  static bool IsValidQuestForPrologue();  // its second mission is still to be won
  static void reset();                    // as at the start of the program

  int GetCurrentStep() const { return m_iRunningStep; }
  void EndCurrentPrologue();
  void CheckPrologueNextStep();
  void RepeatLostMission();  // whose request went with the last connection

  int EPriority() const override { return 3000; }
  bool IsSkipNextRendering() const override { return false; }
  bool wantsAnswer() const override { return false; }  // it only leads from one scene to the next
  bool OnEntering() override;
  void OnLeaving() override;
  void dispose() override;

 private:
  ~Step_Prologue() override = default;
  void InUpdate(double elapsed) override;

  void play(int step);
  void playScene();
  void makeCharacter();
  void onMakingLeft();
  void onHometown();
  void playMission(int quest);
  void playMovie();
  void leaveOutMovie();
  void leaveMovie();
  void finish();
  void goOn() { EndCurrentPrologue(), CheckPrologueNextStep(); }

  void lendFellows();
  void takeFellowsBack();

  const int m_cidQ1, m_cidQ2;
  int m_iRunningStep = STEP_NONE, m_iReservedStep = STEP_NONE;
  std::optional<std::vector<CFormationData>> _backupFormation;  // the player's own
};
