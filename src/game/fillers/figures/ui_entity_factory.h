#pragma once

#include <cstdint>

#include "objects/call.h"
#include "world/entities/ui_entity.h"

struct CFellowData;
struct kv_DragonFormInfoType;

// Makes the dummies of the player's character and of fellows: dressed, facing right, and with their model on its way.
// The caller owns what it gets, and usually hands it on:
//   renderer->SetTargetEntity(true, qd_UIEntityFactory::Create(EntityType::FELLOW, uid));
// Null when the player has no such fellow or the tables no model for it. `onLoad` runs inside the call.
namespace qd_UIEntityFactory {

// For USER, whatever the uid, and for FELLOW.
kv_Ref<IUIEntity> Create(int eEntityType, std::uint32_t targetUID, bool isSimpleRes = true, kv_Call<> onLoad = nullptr,
                         kv_Call<> onLoadComplete = nullptr);
kv_Ref<IUIEntity> CreateUserEntity(kv_Call<> onLoad, kv_Call<> onLoadComplete, bool isSimpleRes);
kv_Ref<IUIEntity> CreateFellowEntity(const CFellowData* fellowData, kv_Call<> onLoad, kv_Call<> onLoadComplete,
                                     bool isSimpleRes);

// The player's character as it would be in another class: with that one's clothes and weapon, and nothing of its own
// but face and hair.
kv_Ref<IUIEntity> CreateClassEntity(int classCid);
kv_Ref<IUIEntity> CreateDragonEntity(const kv_DragonFormInfoType& form);

}  // namespace qd_UIEntityFactory
