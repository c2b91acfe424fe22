#pragma once

#include <map>

#include "world/actors/actor_entity.h"

struct kv_CharacterMakingInfoType;

// An actor that stands in a screen, on a shadow of its own: a kv_UIEntityRenderer draws and updates it. It needs no
// scene. With all numbers 0 it is a thing, such as a treasure box. See ui_entity_factory.h for the player's figures.
class UI_DummyEntity : public kv_ActorEntity {
 public:
  UI_DummyEntity(std::uint32_t uid, int cid, int classCid, int gender, int entityType, int alliance, std::string name);
  bool Create() override;
  bool Load(std::string_view path) override;
  void dispose() override;

  // Neither runs once it is disposed.
  void SetOnLoadCallback(kv_Call<> started) { m_FuncOnLoad = std::move(started); }        // inside Load()
  void SetOnLoadComplete(kv_Call<> loaded) { m_FuncOnLoadComplete = std::move(loaded); }  // not if the model fails

  void SetShadow(bool show) { m_bDisplayShadow = show; }
  // A note for its screen: it is setVisible() that hides it.
  void SetVisible(bool show) { m_bVisible = show; }
  bool IsVisible() const { return m_bVisible; }

  virtual int GetRaceType() const;  // a fellow's RaceType, else 0
  kv_EquipArgs* GetEquipArgs() const { return m_EquipArgs.get(); }

 protected:
  kv_Parameter CreateStats() override;
  std::unique_ptr<kv_EquipItemStatus> CreateEquipItemStatus() override;
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  virtual std::uint32_t wearerUid() const;  // whose items it wears

  void LoadedCall() override;
  void callLoadComplete();

  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  void renderOwnShadow(kv_IRenderer& renderer) const;

  const int m_cidClass, m_eGender;
  bool m_bDisplayShadow = true, m_bVisible = true;
  kv_Call<> m_FuncOnLoad, m_FuncOnLoadComplete;
};

// A player's character, with the class, face and hair that its stats name when the model arrives. Without a class that
// the tables know it stays bare, and never says that it has loaded.
class UI_DummyPCEntity : public UI_DummyEntity {
 public:
  // Without `weaponLoad` it holds its class's weapon in place of its own.
  UI_DummyPCEntity(std::uint32_t uid, int cid, int classCid, int gender, int entityType, int alliance, std::string name,
                   bool weaponLoad = true);
  int GetRaceType() const override { return 0; }

 protected:
  void LoadedCall() override;
  void onDress() override;
};

// A fellow in its class's clothes and with its items. The fellow's uid is 0 for one that the player does not own.
class UI_DummyFellowEntity : public UI_DummyEntity {
 public:
  UI_DummyFellowEntity(std::uint32_t fellowUid, std::uint32_t uid, int cid, int classCid, int gender, int entityType,
                       int alliance, std::string name)
      : UI_DummyEntity(uid, cid, classCid, gender, entityType, alliance, std::move(name)), m_fellowUid(fellowUid) {}

 protected:
  std::uint32_t wearerUid() const override { return m_fellowUid; }

 private:
  const std::uint32_t m_fellowUid;
};

// The character that is being made: it changes part by part. The first choice is that of a body, a class and gender.
class UI_CharacterMakingEntity final : public UI_DummyEntity {
 public:
  UI_CharacterMakingEntity(int classCid, int gender, std::string name);
  // Takes the part of a row of CharacterMakingInfo in place of the one of its category. False, and all stays, when it
  // has that one already or when a row is missing.
  bool ChangeMaking(int makingId);

 protected:
  void onDress() override;
  void onLoadClassRes() override;

 private:
  bool changeBody(const kv_CharacterMakingInfoType& body);

  std::map<int, int> m_MakingMap;  // the chosen rows by category
};
