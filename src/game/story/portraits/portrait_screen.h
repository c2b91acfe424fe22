#pragma once

#include <deque>

#include "game/story/portraits/text_reveal.h"
#include "ui/screens/layer_ui.h"

class kv_TextLabel;
class PortraitController;

// The dialogue window. It shows the messages of a scene one after another, and asks the story layer for the next page
// and, once, for the end. It does so only from its updates and from taps, never while messages are pushed.
class Portrait_UI final : public kv_CoreLayerUI {
 public:
  Portrait_UI();
  void Init();  // forgets the messages and the state of the last scene

  // One message to the queue. One that comes at once is an error line, which does not appear character by character.
  void SetMsg_Element_Push(const std::string& text, bool atOnce, int page, const std::string& speaker,
                           const std::vector<PortraitTextSpeed>& speeds = {});

  void SetMapName(const std::string& name);
  void SetTextAnimationSpeed(double secondsACharacter);  // of this scene; 0 is the usual speed
  void OnStandBy() { m_isStandBy = true; }               // a sound holds the page
  void OffStandBy() { m_isStandBy = false; }
  void OffPortrait() { Init(); }
  void Skip();  // to the end of the scene

  int ground() const;  // of the portraits, in the view: a little below the window's edge, for those that jump

  bool auto_ = false;          // the page goes on by itself
  bool uiOff = false;          // the window is hidden
  bool fadeInPlaying = false;  // the page fades in, and the text waits

  void Update(double elapsed) override;

 private:
  struct Message {
    std::string text;
    bool atOnce = false;
    int page = 0;
    std::string speaker;
    std::vector<PortraitTextSpeed> speeds;
  };
  enum class Phase { NEXT, TALK, MOVIE, FADE_OUT, OVER };

  void InitializedCall() override;
  PortraitController& scene() const;
  void next();
  void startPage(int page);
  void showMessage(Message message);
  void breakLines(Message& message);
  static void breakLine(Message& message, std::size_t place);
  static Message cutOff(Message& message, std::size_t place);
  void talk(double elapsed);
  void showProgress();
  void onTap();
  void leaveMessage();
  void leavePage();
  void end();

  std::deque<Message> m_messages;
  Phase m_phase = Phase::NEXT;
  int m_page = 0;
  TextReveal m_text;
  double m_speed = 0;  // of texts that name none
  bool m_isStandBy = false;
  double m_rested = 0;  // seconds since all was said, or since the end

  kv_Ref<kv_CoreControl> m_panel, m_nameGroup, m_mapGroup, m_nextMark;
  kv_Ref<kv_TextLabel> m_label, m_name, m_map;
};
