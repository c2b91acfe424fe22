#pragma once

#include <cstdint>

#include "data/enums/item_types.h"
#include "objects/ref.h"
#include "protocol/records/item_records.h"

struct kv_ItemAppearanceInfoType;
struct kv_ItemBaseInfoType;
struct kv_ItemEquipmentEffectInfoType;

// One item that the player owns. Its model changes it, and disposes it when it leaves; a screen that needs only the
// rows makes one of its own and calls InitItem(). Every row may be null.
class kv_ItemBase : public kv_IBase {
 public:
  static kv_Ref<kv_ItemBase> ConvFrom(const CItemData& record);
  static kv_Ref<kv_ItemBase> ConvFrom(const CItemSData& record);

  kv_ItemBase(int cid, std::uint32_t uid, int stack) : m_cid(cid), m_uid(uid), m_stack(stack) {}
  virtual void InitItem();                        // looks its rows up
  virtual void CopyFrom(const kv_ItemBase& src);  // all that both have
  void dispose() override;

  int itemCID() const { return m_cid; }
  std::uint32_t itemUID() const { return m_uid; }
  int stack() const { return m_stack; }
  void setStack(int stack) { m_stack = stack; }
  const kv_ItemBaseInfoType* itemInfo() const;

 private:
  int m_cid;
  std::uint32_t m_uid;
  int m_stack;
  mutable const kv_ItemBaseInfoType* m_info = nullptr;
};

// One that can be worn: equipment, a costume, a rod or a lure.
class kv_EquipableItemBase : public kv_ItemBase {
 public:
  static kv_Ref<kv_EquipableItemBase> ConvFrom(const CItemWData& record);

  using kv_ItemBase::kv_ItemBase;
  void InitItem() override;  // also takes the bonuses that the item model holds for its uid
  void CopyFrom(const kv_ItemBase& src) override;
  void dispose() override;

  const kv_ItemEquipmentEffectInfoType* itemEqupmentEffect() const;
  const kv_ItemAppearanceInfoType* itemAppearance() const;
  std::uint32_t slotType() const { return std::uint32_t(m_slotType); }  // an ItemEquipSlotType; NIL without a row

  int Sharpness() const { return m_sharpness; }  // 0 or less: worn out, if its row has any
  void setSharpness(int sharpness) { m_sharpness = sharpness; }

  void setEffectData(const CItemWEffectData* bonuses);  // null changes nothing
  int GetFunctionValue(int functionType) const;         // the bonus of that ItemEquipFunctionType

  // What it adds to its wearer while it is sharp, in the units of the tables: by its kind, by its own bonuses, in all.
  double addATK_Const() const { return constant(Function::ATK_UP); }
  double addATK_Random() const { return GetFunctionValue(Function::ATK_UP); }
  double addATK_Total() const { return addATK_Const() + addATK_Random(); }
  double addDEF_Const() const { return constant(Function::DEF_UP); }
  double addDEF_Random() const { return GetFunctionValue(Function::DEF_UP); }
  double addDEF_Total() const { return addDEF_Const() + addDEF_Random(); }
  double addHP_Const() const { return constant(Function::HP_UP); }
  double addHP_Random() const { return GetFunctionValue(Function::HP_UP); }
  double addHP_Total() const { return addHP_Const() + addHP_Random(); }
  double addCRT_RATE_Const() const { return constant(Function::Critical_Rate_UP); }
  double addCRT_RATE_Random() const { return GetFunctionValue(Function::Critical_Rate_UP); }
  double addCRT_RATE_Total() const { return addCRT_RATE_Const() + addCRT_RATE_Random(); }
  double addCRT_Value_Const() const { return constant(Function::Critical_Damage_UP); }
  double addCRT_Value_Random() const { return GetFunctionValue(Function::Critical_Damage_UP); }
  double addCRT_Total() const { return addCRT_Value_Const() + addCRT_Value_Random(); }
  double addFishing_Casting_Const() const { return constant(Function::Fishing_Casting_UP); }
  double addFishing_Power_Const() const { return constant(Function::Fishing_Power_UP); }
  double addFishing_LineTension_Const() const { return constant(Function::Fishing_Line_Tension_UP); }

 private:
  using Function = ItemEquipFunctionType;
  double constant(int functionType) const;

  ItemEquipSlotType m_slotType;
  mutable const kv_ItemEquipmentEffectInfoType* m_effect = nullptr;
  mutable const kv_ItemAppearanceInfoType* m_appearance = nullptr;
  CItemWEffectData m_bonuses;
  int m_sharpness = 0;
};

// One that the player or a fellow wears.
class kv_EquipItemBase final : public kv_EquipableItemBase {
 public:
  static kv_Ref<kv_EquipItemBase> ConvFrom(const CEquipItemData& record);

  kv_EquipItemBase(int cid, std::uint32_t uid, int stack, std::uint32_t ownerUid)
      : kv_EquipableItemBase(cid, uid, stack), m_ownerUid(ownerUid) {}
  void CopyFrom(const kv_ItemBase& src) override;

  std::uint32_t equipOwnerUID() const { return m_ownerUid; }

 private:
  std::uint32_t m_ownerUid;
};
