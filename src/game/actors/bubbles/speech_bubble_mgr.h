#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/events/event_dispatcher.h"
#include "base/maths/geometry.h"
#include "game/actors/bubbles/speech_bubble_type.h"

class kv_FsmEntity;
class SpeechBubble_StroeUI;
class SpeechBubble_UI;

struct kv_EventType_SpeechBubble {
  // To the manager: somebody is in that situation of its act.
  static inline const kv_EventType<kv_Weak<kv_FsmEntity>, int> SPEECHBUBBLE_SITUATION{"situation"};
  // To a screen.
  static inline const kv_EventType<std::string> SPEECHBUBBLE_MESSAGE{"speechbubblemesshage"};
  static inline const kv_EventType<int> SPEECHBUBBLE_TPYE{"speechbubbletype"};
  // Names for whoever wants to tell of these: the manager sends none of them.
  static inline const kv_EventType<> SPEECHBUBBLE_AREA_IN{"speechbubbleareain"};
  static inline const kv_EventType<> SPEECHBUBBLE_MONSTER_KILL{"speechbubblemonkill"};
  static inline const kv_EventType<> SPEECHBUBBLE_MONCHANGEFAZE{"speechbubblemonchangefaze"};
  static inline const kv_EventType<> SPEECHBUBBLE_CLEAROBJECT{"speechbubbleclearobject"};
  static inline const kv_EventType<> SPEECHBUBBLE_FAILOBJECT{"speechbubblefailobject"};
  static inline const kv_EventType<> SPEECHBUBBLE_OFF{"storeactiveoffspeechbubble"};
  static inline const kv_EventType<> SPEECHBUBBLE_ON{"storeactiveonspeechbubble"};
  static inline const kv_EventType<> SPEECHBUBBLE_HOMETOWN{"hometown"};
  static inline const kv_EventType<> SPEECHBUBBLE_METROPOLIS{"metropolis"};
  static inline const kv_EventType<> SPEECHBUBBLE_MISSION{"mission"};
};

// The bubbles over the figures of the running place: five screens of each kind, which live for the whole run and see
// the figures weakly. A figure speaks when the game names a situation for it, when it is given a text, and in the towns
// when the player comes near. qd_SpeechBubbleHelper is the way to it.
class kv_SpeechBubbleMgr final : public kv_EventDispatcher {
 public:
  static kv_SpeechBubbleMgr& INST() { return *s_inst; }  // from start-up on
  // Null once the client ends, while its screens still close.
  static kv_SpeechBubbleMgr* find() { return s_inst.get(); }

  kv_SpeechBubbleMgr();
  void dispose() override;
  void CreateSpeechBubbleUITypePool();  // once: until then nobody speaks
  void Update(double elapsed);          // seconds; from the running scene, each frame

  // --- Who can say what, by stage. Of figures with one content id the last one counts. ---

  int currentStage() const { return m_currentStageType; }
  void setCurrentStage(int stage) { m_currentStageType = stage; }
  // It makes the stage the current one. The first bubble of a situation stands.
  void CurrentStageSpeechBubbleDataInsertElement(int stage, kv_FsmEntity& entity, int situation,
                                                 const kv_ActBubbleResInfoType& bubble);
  void CurrentStageSpeechBubbleBindingNpcDataDelete(int stage);  // and all bubbles vanish

  // --- Speaking. A new text takes the place of the figure's last one. ---

  void DrawSpeechBubbleTextTID(kv_FsmEntity* entity, int textId, int type);
  void DarwSpeechBubbleChattingMsg(kv_FsmEntity* entity, std::string_view text, int type = ESpeechBubbleType::NORMAL);
  // The one bubble of a store's screen, at a place of the view.
  void PlayStoreNpcSpeechBubbleMessage(kv_Point position, std::string_view text);
  void StopStoreSpeechBubbleUI();

  // Either value makes all bubbles vanish. While it is set nobody speaks just because the player is near.
  bool stop() const { return m_bStop; }
  void setStop(bool stop);
  bool IsVisibleSpeechBubble() const { return m_isVisibleSpeechBubble; }  // else they run on unseen
  void setIsVisibleSpeechBubble(bool visible) { m_isVisibleSpeechBubble = visible; }

  // --- What the screens tell ---

  void OffSpeechBubbleUIType(int type);  // one less on its way
  void SetEntityDrawImpossibleSpeechBubble(const kv_FsmEntity& entity, bool startsCoolTime);

 private:
  struct SpeechBubbleUIAttachEntity {
    explicit SpeechBubbleUIAttachEntity(kv_FsmEntity& entity);
    void Init() { m_bCheckDrawCooltime = false, m_ndrawCoolTime = 0; }
    const kv_ActBubbleResInfoType* GetSituationSpeechBubbleInfo(int situation) const;

    kv_Weak<kv_FsmEntity> m_entity;
    int cid;
    std::uint32_t id;
    std::map<int, const kv_ActBubbleResInfoType*> m_mapSpeechBubbleDrawConditions;  // by situation
    bool m_bCheckDrawCooltime = false;
    double m_ndrawCoolTime = 0;  // seconds
  };
  using Entry = SpeechBubbleUIAttachEntity;
  struct Pool {
    std::vector<kv_Ref<SpeechBubble_UI>> screens;
    int starts = 0;  // whose text is still on its way
  };

  ~kv_SpeechBubbleMgr() override;

  void onSituation(const kv_Weak<kv_FsmEntity>& entity, int situation);
  // False when nothing of it will show.
  bool speak(kv_FsmEntity& entity, const Entry& entry, int situation, bool mayTakeOver);
  bool speak(kv_FsmEntity* entity, std::string_view text, int type, bool isChat);
  static SpeechBubble_UI* screenOf(const Pool& pool, const kv_FsmEntity* entity);
  static SpeechBubble_UI* freeScreen(const Pool& pool);
  bool isSpeaking(const kv_FsmEntity& entity) const;
  void resetScreens();

  void coolDown(double elapsed);
  void checkArea(int stage);

  static inline kv_Ref<kv_SpeechBubbleMgr> s_inst;

  std::map<int, std::vector<Entry>> m_mapSpeechBubbleInfo;  // by stage
  std::map<int, Pool> m_mapStackSpeechBubbleUI;             // by kind
  kv_Ref<SpeechBubble_StroeUI> m_storeSpeechBubbleUI;
  bool m_isVisibleSpeechBubble = true, m_bStop = false;
  int m_currentStageType = 0;
};
