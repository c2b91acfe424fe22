#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "base/maths/geometry.h"
#include "objects/ref.h"

class InstantEntityManager;
class kv_CoreEntity;
class kv_EntityFactory;
class kv_IMap;
class kv_InstantPropFactory;
class kv_IRenderer;
class Net_InstantProp;

// A running scene in which items drop.
class PropScene {
 public:
  virtual InstantEntityManager* InstantEntityMgr() const = 0;  // null once it is disposed

 protected:
  ~PropScene() = default;
};

// The dropped items of a running scene, from their drop to their collector: it asks the server for what is picked up, a
// request for all that comes within a moment, and hands the answers to the items. While these fly they are in no
// registry: it updates and draws them.
class InstantEntityManager final : public kv_IBase {
 public:
  static constexpr int MOST_UNSEEN = 0xFFFF;  // the server's answer has 16 bits for their number

  static InstantEntityManager* running();  // that of the running scene, or null

  explicit InstantEntityManager(kv_InstantPropFactory& factory);
  void dispose() override;

  void RegistHost(kv_CoreEntity& host);  // who may collect
  // Without an item nothing is shown, and the consumer picks one up at once.
  void RegistInstancePropEntity(int itemGroup, std::uint32_t consumer, const kv_Ref<Net_InstantProp>& prop,
                                kv_CoreEntity* trackingTarget = nullptr, const kv_Vector3D& offset = {});
  // So many at once, unless as many still wait for the server's answer.
  void RegistUnseen(int itemGroup, std::uint32_t consumer, int count);
  bool IsValidVisibleCount() const;  // whether there is room for one more
  static bool IsExist(std::uint32_t uid);

  // --- For the items ---

  void ForceDoCollide(Net_InstantProp& prop);  // its attacker claims it
  void RegistLPItem(std::uint32_t collector, int itemGroup, std::uint32_t prop);
  void RegistHPItem(std::uint32_t collector, int itemGroup, std::uint32_t prop);
  void StartInstantPropTracking(std::uint32_t prop);
  void RemovingInstancePropEntity(std::uint32_t prop);  // at the next update

  // --- The server's answers ---

  // The first says whether an item brings it, the second gives the number of items that are not there to bring theirs.
  bool RecvHPTracking(std::uint32_t collector, int actionKey, int value, int statusType);
  int RecvLPTracking(std::uint32_t collector, int itemGroup, int pointsOfOne, int count, int statusType);
  void RecvEraseTrashLP(std::uint32_t collector, int itemGroup, int count);
  void RecvRefusal(std::uint32_t collector);  // of what it has asked for and not got
  void grantLimitPoints();  // of all that still fly: a number that comes from the server now has them already

  void Update(double elapsed, kv_IMap* world, kv_EntityFactory& registry);
  void Render(kv_IRenderer& renderer, kv_IMap* world);
  void Clear();  // what has been granted reaches its collector all the same

 private:
  struct Item {
    int group;
    std::uint32_t prop;
  };
  // One host's pick-ups.
  struct InstanceCollectingData {
    std::vector<Item> pickedLP;                         // not asked for yet
    std::optional<Item> pickedHP;                       // a newer one takes its place
    std::map<int, std::vector<std::uint32_t>> askedLP;  // props by item group
    std::map<int, Item> askedHP;                        // by the request's action key
    bool isPending() const { return !pickedLP.empty() || pickedHP; }
  };

  ~InstantEntityManager() override;
  InstanceCollectingData* dataOf(std::uint32_t host);
  kv_Ref<Net_InstantProp> find(std::uint32_t uid) const;
  void remove(std::uint32_t uid, kv_EntityFactory& registry);
  void collect(double elapsed);
  static void flushLP(InstanceCollectingData& data);
  static void flushHP(InstanceCollectingData& data);

  const kv_Ref<kv_InstantPropFactory> m_factory;
  std::vector<std::uint32_t> m_removals;
  std::vector<std::uint32_t> m_visible;
  std::vector<kv_Ref<Net_InstantProp>> m_tracked;  // they fly
  std::map<std::uint32_t, InstanceCollectingData> m_collectors;
  double m_collectingTime = 0;
};
