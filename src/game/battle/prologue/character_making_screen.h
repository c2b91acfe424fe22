#pragma once

#include <map>

#include "ui/screens/layer_ui.h"
#include "ui/screens/screen_part.h"

class kv_ListControl;
class kv_MessageRef;
class kv_TextInput;
class kv_UIEntityRenderer;
class UI_CharacterMakingEntity;
struct CPacket_CHECK_CHARACTER_NAME_RES;
struct kv_CharacterMakingInfoType;

// Class, hair, face, voice and name of a new character. The server checks the name first, then makes the character; the
// hooks of both answers come here.
class CharacterMaking_UI final : public kv_CoreLayerUI {
 public:
  void dispose() override;

  void show(UI_CharacterMakingEntity& preview);  // which the scene owns

  void OnRecvCheckName(const CPacket_CHECK_CHARACTER_NAME_RES& answer);
  void OnRecvMaking(int errorCode);
  void OnComplete();  // the character is made, and nothing is left to ask: the scene leaves. Once

 private:
  using Row = kv_CharacterMakingInfoType;
  struct Choice {
    kv_Ref<kv_ListControl> list;
    std::vector<const Row*> rows;
    const Row* chosen = nullptr;
  };

  ~CharacterMaking_UI() override;
  void InitializedCall() override;

  void offer(int category);  // the rows of the gender, of which it takes the first
  void choose(int category, int place);
  const Row& chosen(int category);  // an empty row where the gender has none

  void submit();
  void make();
  void send(kv_MessageRef request);

  std::map<int, Choice> m_choices;  // by category
  int m_gender = 0;
  kv_Ref<kv_TextInput> m_name;
  kv_Ref<kv_UIEntityRenderer> m_figure;
  kv_Ref<UI_CharacterMakingEntity> m_preview;
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
  bool m_isComplete = false;
};
