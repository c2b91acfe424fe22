#pragma once

#include <memory>

#include "player/model_base.h"

#define KV_MODEL(accessor, Class) class Class;
#include "player/models.def"
#undef KV_MODEL

// The client's copy of what the server knows of the player, a model for each area, and the one dispatcher of their
// events. Answer hooks write into the models; everybody else reads them and listens here:
//   const int money = kv_UserDB::UserStatusModel().Brem();  // with the header of that model
//   kv_UserDB::AddEventListener<&Town::onLevelUp>(kv_EventType_UserStatus::LEVEL_UP, this);
// The first one that is made stays for the whole run. Before that nobody can listen, and asking for a model throws.
class kv_UserDB final : public kv_EventDispatcher {
 public:
  kv_UserDB();
  static bool exists() { return instance() != nullptr; }
  static void reset();  // as before it was made

#define KV_MODEL(accessor, Class) static Class& accessor();
#include "player/models.def"
#undef KV_MODEL

  template <auto Method, class T, class... P>
  static void AddEventListener(const kv_EventType<P...>& type, T* owner) {
    if (kv_UserDB* const db = instance()) db->addEventListener<Method>(type, owner);
  }
  template <auto Method, class T>
  static void RemoveEventListener(const kv_EventId& type, T* owner) {
    if (kv_UserDB* const db = instance()) db->removeEventListener<Method>(type, owner);
  }

  // Another number whenever one of those models has changed, or without a name any of them, whatever did it. By this
  // open pages follow the data, and places what stands in them. While a login brings all data anew there is nothing to
  // show, and it is 0.
  template <class... Models>
  static unsigned changes(Models& (*... models)()) {
    return exists() && !ms_isLoading ? (models().changes() + ...) : 0;
  }
  static unsigned changes() { return exists() && !ms_isLoading ? kv_DataModelBase::allChanges() : 0; }
  static void setLoading(bool isLoading) { ms_isLoading = isLoading; }

  static void ClearAll();  // each model says what that leaves

 private:
  struct Models;

  ~kv_UserDB() override;
  static kv_UserDB* instance();

  static inline bool ms_isLoading = false;
  std::unique_ptr<Models> m_models;
};
