#pragma once

#include "data/enums/enumeration.h"

// Words for items and what trades them: stores, the premium store, crafting, presents.

KV_ENUM(ItemCategoryType, None, Equipment, Structure, Costume, Material, Fish, Fishing_Lure, Fishing_Rod);
KV_ENUM(ItemGradeType, None, Rank01, Rank02, Rank03, Rank04, Rank05, Rank06, Rank07, Rank08, Rank09, Rank10);
KV_ENUM(ItemStackType, None, Stack_Add, Stack_UnAdd);

// The value is the size of the stack; None marks what does not stack.
KV_ENUM(ItemStackMaxType, None, Stack_5 = 5, Stack_10 = 10, Stack_25 = 25, Stack_50 = 50, Stack_99 = 99);

KV_ENUM(ItemEquipFunctionType, None, ATK_UP, DEF_UP, HP_UP, Critical_Rate_UP, Critical_Damage_UP, Fishing_Casting_UP,
        Fishing_Power_UP, Fishing_Line_Tension_UP);
KV_ENUM(ItemChangeDataType, None, PropInfo, MonsterInfo, TrigerInfo);
KV_ENUM(CategoryDetailType, None, Category_A, Category_B, Category_C, Category_D, Category_E, Category_F);
KV_ENUM(StoreCategoryType, None, GeneralStore, FestivalStore, TokenStore, DisassembleStore, FellowStore,
        FellowPointStore);
KV_ENUM(StoreGoodsType, None, Item, Fellow);
KV_ENUM(StoreSellType, None, Brem, Cash, Item, FellowPoint);
KV_ENUM(CashItemGoodsType, None, Gacha, Coupon);
KV_ENUM(CashItemCreditType, None, Cash, Brem, FriendPoint, Item, FellowPoint);
KV_ENUM(GachaGoodsType, None, Coupon, Fellow, Item_Equipment, Item_Structure, Item_Costume, Item_Material);
KV_ENUM(GachaEffectType, None, Effect_A, Effect_B, Effect_C, Effect_D);
KV_ENUM(PresentType, None, Item, Coupon, Brem, VudezeDurozud, FriendPoint, Fellow);

// Words that the client only compares by their numbers, so a game may rename them.
KV_ENUM(ItemGoalType, None, Wear, Place, Craft, Sell, Fishing);
KV_ENUM(ItemTradeType, None, Free, Bound);
KV_ENUM(ClassAvailableType, None, Player, Fellow, Both);
KV_ENUM(ItemEquipSlotType, None, Weapon, Hair, FaceTop, Face, FreePart, Back, Jacket, Pants, Specific, Accessory,
        SetCostume, FishingRod);
KV_ENUM(CashItemShopType, None, Lottery, Coupon);
KV_ENUM(BuffType, None, Money, Experience, ClassExperience, FellowExperience, DropRate, Energy, FriendPoint,
        FishingExperience);
