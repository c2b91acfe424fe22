#pragma once

#include <span>
#include <string>

#include "data/data_factory.h"
#include "data/tables/client/guide_tables.h"
#include "objects/ref.h"
#include "objects/result.h"

class kv_EventDispatcher;
class kv_InputDevice;
class kv_IRenderer;
class kv_IRenderableArgs;
class kv_Mouse;
class kv_Touch;

// The life of a command. It goes to SHOWN by itself, when what it shows is there; the invoker sets the other states,
// and READY_TO_CLOSE follows on CLOSING.
struct kv_EInformationCmdState {
  enum : int { IDLE, BEGUN, SHOWN, PROCESSED, COMPLETED, CLOSING, READY_TO_CLOSE };
};

struct kv_EInformationCmdType {
  enum : int {
    NONE,
    SPOTLIGHT_OBJECT,
    INFO_LAYOUT,
    ARROW,
    PAUSE_SWITCH,
    SCREEN_BLACK_SWITCH,
    MOVIE,
    SCROLL_MOVE,
    DISABLED_UI,
    END
  };
};

// What a step of a guide does on the screen. There is one object of each type for the whole run. A step calls
// InitCmd, and Begin right then or after DelayMS; a kept command goes on until a later step begins it anew or ends it.
class kv_IInformationCmd {
 public:
  virtual int CmdType() const = 0;
  virtual int DelayMS() const = 0;  // of real time
  virtual bool IsKeepCmd() const = 0;
  virtual int GetCmdState() const = 0;

  virtual void InitCmd(int infoCID) = 0;                                 // the step that it is to show
  virtual std::string TestDrive(std::span<const std::string> args) = 0;  // shows it without a step, for developers
  virtual bool Begin() = 0;                                              // false: it cannot start, and End() follows
  virtual void End() = 0;                                                // takes away what it shows
  virtual int Update(double elapsed) = 0;                                // gives the state
  virtual int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) = 0;
  virtual void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) = 0;

 protected:
  ~kv_IInformationCmd() = default;
};

class kv_InformationCmdBase : public kv_IBase, public kv_IInformationCmd {
 public:
  explicit kv_InformationCmdBase(kv_EventDispatcher* guideEvents) : m_pEventDispatcher(guideEvents) {}
  void dispose() override;

  int CmdType() const override { return kv_EInformationCmdType::NONE; }
  int DelayMS() const override { return 0; }
  bool IsKeepCmd() const final { return m_bIsKeepCmd; }
  void setIsKeepCmd(bool keep) { m_bIsKeepCmd = keep; }
  void SetActivation(int eCmdActivation);  // an InformationActivateType
  int GetCmdState() const final { return m_eCmdState; }
  void SetCmdState(int eState);

  void InitCmd(int) override {}
  std::string TestDrive(std::span<const std::string>) override { return {}; }
  bool Begin() override;
  void End() override;
  int Update(double) override { return m_eCmdState; }
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::E_FAILED_CONTINUE; }
  void Render(kv_IRenderer&, const kv_IRenderableArgs* = nullptr) override {}
  virtual bool hasLostTarget() const { return false; }  // it runs, but the player has nothing to tap

 protected:
  // A command that has something to finish first enters COMPLETED or READY_TO_CLOSE by itself, later.
  virtual void onCompleted() { m_eCmdState = kv_EInformationCmdState::COMPLETED; }
  virtual void OnReadyToClose() { m_eCmdState = kv_EInformationCmdState::READY_TO_CLOSE; }

  kv_EventDispatcher* m_pEventDispatcher;  // the guides' own

 private:
  bool m_bIsKeepCmd = false;
  int m_eCmdState = kv_EInformationCmdState::IDLE;
};

// The base of a command whose settings are a record of the step's row:
//   class kv_InformationCmd_Arrow final : public kv_InformationCmdOf<&kv_InformationOpenSituationType::m_Arrow> { … };
template <auto Member>
class kv_InformationCmdOf : public kv_InformationCmdBase {
 public:
  using Settings = std::remove_cvref_t<decltype(kv_InformationOpenSituationType().*Member)>;

  using kv_InformationCmdBase::kv_InformationCmdBase;
  void dispose() override {
    m_settings = nullptr;
    kv_InformationCmdBase::dispose();
  }
  int DelayMS() const override { return m_settings ? m_settings->m_nDelayms : 0; }
  void InitCmd(int infoCID) override {
    const kv_InformationInfoType* const step = kv_DataFactory::Information().Get(infoCID);
    m_settings = step ? &(step->m_OpenSituation.*Member) : nullptr;
  }

 protected:
  const Settings* m_settings = nullptr;  // none when the step is missing
};
