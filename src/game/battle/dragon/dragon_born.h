#pragma once

#include "game/battle/dragon/transformer.h"

class Actor_CoreEntity;

// The dragon form of the local player. So far it never begins.
class kv_Transformer_DragonBorn : public kv_IBase, public kv_ITransformer {
 public:
  explicit kv_Transformer_DragonBorn(Actor_CoreEntity& /*owner*/) {}

  void RegistCaching() override {}
  void SetProperties(const kv_TransformerProperties&) override {}
  void Update(double) override {}
  void Transform(kv_Call<> = nullptr) override {}
  void EndTransform() override {}
  bool IsTransformed() const override { return false; }
  void OnMovedByPortal() override {}
  void OnPotalLoadingComplete() {}
};

// That of the other users.
class kv_Transformer_DragonBorn_User final : public kv_Transformer_DragonBorn {
 public:
  using kv_Transformer_DragonBorn::kv_Transformer_DragonBorn;
};
