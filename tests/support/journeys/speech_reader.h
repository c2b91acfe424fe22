#pragma once

#include <map>

#include "game/actors/bubbles/speech_bubble_screen.h"
#include "game/actors/bubbles/store_bubble_screen.h"
#include "game/scenes/ticker/system_message_screen.h"
#include "support/robot/robot.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"
#include "world/entities/fsm_entity.h"

// The bubbles that are up, by those who speak, with "|" for the end of a line.
inline std::map<std::uint32_t, std::string> speechBubbles() {
  std::map<std::uint32_t, std::string> texts;
  for (const auto& layer : kv_UIMgr::INST->ActivatedUIs()) {
    const auto* const bubble = dynamic_cast<const SpeechBubble_UI*>(layer.get());
    if (!bubble || !bubble->drawSwitch()) continue;
    std::string text = bubble->FindCustomId_Safety<kv_TextLabel>("normallabel").text();
    std::ranges::replace(text, '\n', '|');
    texts[bubble->attachEntity()->ID()] = text;
  }
  return texts;
}

// Whether the keeper of a store has said something that is still up.
inline bool isKeeperSpeaking() {
  return std::ranges::any_of(kv_UIMgr::INST->ActivatedUIs(),
                             [](const auto& layer) { return dynamic_cast<SpeechBubble_StroeUI*>(layer.get()); });
}

// Reads the ticker as a person does: each message once, with a blank after it.
class TickerReader {
 public:
  explicit TickerReader(Robot& robot) : m_robot(robot) {}

  std::string look() {
    std::string fresh;
    std::map<const kv_CoreControl*, std::string> shown;
    for (const auto& child : SystemMsg_UI::find()->Children()) {
      const auto* const label = dynamic_cast<const kv_TextLabel*>(child.get());
      if (!label || !label->visible()) continue;
      shown[label] = label->text();
      if (m_shown[label] != label->text()) fresh += label->text() + ' ';
    }
    m_shown = std::move(shown);
    return fresh;
  }
  std::string read(int ms) {
    std::string all = look();
    for (; ms > 0; ms -= STEP_MS) m_robot.wait(STEP_MS), all += look();
    return all;
  }

 private:
  static constexpr int STEP_MS = 100;
  Robot& m_robot;
  std::map<const kv_CoreControl*, std::string> m_shown;
};
