#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

#include "base/events/pending_request.h"

class kv_CoreLayerUI;
struct CNPCInteractionData;
struct kv_NPCInteractionInfoType;

struct EInteractionUpdateType {
  enum : int { LEVEL_UP, BUILD_COMPLETE, HOMETOWNRANK, MAX };
};

// Which conversation, or interaction, each NPC of the home town offers, and what comes of it.
//
// A tap on an NPC binds the next one that it has to offer, and the story layer plays it. Its last page leads to
// PlayInteractionNextAction(): the server hears of the end, and its answer brings what the conversation leads to, a
// quest's window or a reward, and takes the story layer away. One that repeats does all that without the server.
class InteractionMgr final : public kv_IBase {
 public:
  static constexpr int NONE = -1;

  static InteractionMgr& INST();  // the first call makes it, for the player's data of that time
  static void reset();

  InteractionMgr();
  void dispose() override;

  // --- What they offer, with a mark over each head ---

  void SetInteractionInfo(std::span<const CNPCInteractionData> finished);  // all that the player has had
  void BindInteraction();                       // whoever offers nothing, or what is out of date, offers what they can
  void BindSpecificNpcInteraction(int npcCID);  // the next one in that NPC's list
  void UpdateInteraction(int interactionUpdateType);
  void Send_InteractionComplete_Info();  // asks for the list anew, in a place where no story plays yet

  int offeredBy(int npcCID) const;  // changes nothing
  bool IsNpcInteraction(int npcCID) const { return offeredBy(npcCID) != NONE; }
  static bool IsCompleteInteraction(int interactionCID);

  // --- The one in progress ---

  int GetCurNpcInteractionInfo(int npcCID);  // begins what that NPC offers
  int RunningInteractionCID() const { return m_curInteractionCID; }
  bool isCheckNpcTypeQuest() const;  // it leads to a quest, where the player has one of the kind
  void PlayInteractionNextAction();
  void SetNpcCurrentInteractionSameInteraction();          // its NPC goes on offering it
  void InteractionCompleteAfterEvt(bool bEvtCall = true);  // false: what it leads to is dropped

  // The server's answer. After an error, as without an answer, the player may have the conversation again.
  void SetCompleteInteractionInfo(int interactionCID);
  void failCompletion(int errorCode);

 private:
  using Row = kv_NPCInteractionInfoType;
  struct Npc {
    std::vector<const Row*> left;  // in the order in which they are offered
    int next = -1;                 // where the search for an open one begins
    const Row* offered = nullptr;
  };

  const Row* current() const;
  void bind(int npcCID);
  static const Row* findOpen(Npc& npc);
  void remove(const Row& row);

  void report(const Row& row);
  void giveUp();
  void finish();

  kv_Call<> followUp(const Row& row);
  void awaitQuest(const Row& row);
  void openQuest(const Row& row);
  void endWith(std::uint32_t screen, const Row& row);
  void onDeactiveUIPostInteraction(const kv_Ref<kv_CoreLayerUI>& screen, int id);

  std::map<int, Npc> m_npcs;
  int m_curInteractionCID = 0;
  kv_PendingRequest m_report{[this] { giveUp(); }};
  kv_Call<> m_fncCompleteInteractionAfterEvt;
  std::map<std::uint32_t, int> m_followUps;  // the interaction that ends with a screen, by the screen's layer id
};
