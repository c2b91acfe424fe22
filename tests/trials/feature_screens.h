#pragma once

#include "data/enums/screen_ids.h"

// What a player can open from the home town.
inline constexpr UIFileCID FEATURE_SCREENS[] = {UIFileCID::Worldmap,     UIFileCID::Costume,
                                                UIFileCID::DragonFarm,   UIFileCID::ClassChange,
                                                UIFileCID::PlayerInfo,   UIFileCID::Formation,
                                                UIFileCID::Reinforce,    UIFileCID::Combine,
                                                UIFileCID::FellowInfo,   UIFileCID::Breakthrough,
                                                UIFileCID::FellowGrind,  UIFileCID::InventoryNew,
                                                UIFileCID::CouponBox,    UIFileCID::BillingStore,
                                                UIFileCID::StoreBuy,     UIFileCID::StoreSell,
                                                UIFileCID::StoreCraft,   UIFileCID::StoreRepair,
                                                UIFileCID::ItemUpgrade,  UIFileCID::FishingMain,
                                                UIFileCID::FishBook,     UIFileCID::FriendMain,
                                                UIFileCID::ChattingMain, UIFileCID::OptionSetting,
                                                UIFileCID::Postbox,      UIFileCID::HometownDecoPlacement};
