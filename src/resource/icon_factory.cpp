/*
 * Turns an icon type and an index into the path of a PNG, loads its texture on demand and draws it
 * scaled. Textures are cached per type by file number. Render objects are cached by the caller's
 * index and hold only numbers, so drawing one looks its texture up again and may start a load. The
 * static calls go through the instance in INST, and a pool shared by the types limits how many
 * textures are held by disposing the oldest one.
 */
#include "resource/icon_factory.h"

#include <fmt/format.h>

#include <span>

#include "base/misses.h"
#include "data/tables/items/item_tables.h"
#include "files/pack_factory.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"

namespace {

// Where the pictures of a type are. The number of a file is the index plus the first one; a remap then gives the file
// for that number. Pictures with a padding are by so many pixels smaller than the edge.
struct IconSet {
  std::string_view folder;
  int edge = 64;
  int first = 0;
  int padding = 0;
  std::span<const int> remap = {};
};

// Slot 0 holds file number 0, which is not the same as no picture: fileNumber() gives -1 only
// outside the array. Index 1 becomes 35.png, and index 5 has none.
constexpr int progressFiles[] = {0, 35, 36, 37, 38};
constexpr int missionFiles[] = {0, 39, 40, 61, 60, 45, 41, 33};
constexpr int difficultyFiles[] = {0, 0, 91, 92, 93, 94};

// Indexed by IconType, so the rows must keep the order of that enum; the assertion below checks
// only how many there are. A row with an empty folder gets neither a container nor a path.
constexpr IconSet sets[] = {
    {},  // None
    {"64/weapon"},
    {"64/accessory"},
    {"64/costume/cos_hair"},
    {"64/costume/cos_face"},
    {"64/costume/cos_top"},
    {"64/costume/cos_pants"},
    {"64/costume/cos_back"},
    {"64/costume/cos_necklace"},
    {"64/costume/cos_helm"},
    {"64/costume/cos_mask"},
    {"64/material"},
    {"64/etc"},
    {"64/fellow"},
    {"64/skill"},
    {"64/building"},
    {"64/deco"},
    {"64/elemental"},
    {"64/etc"},
    {"32/etc", 32},
    {"64/weapon_type", 64, 16},
    {"64/weapon_type"},
    {"128/quest_npc", 128},
    {},  // TOOL_PROP
    {"64/etc", 64, 0, 1, progressFiles},
    {"64/etc", 64, 0, 1, missionFiles},
    {"64/etc", 64, 0, 1, difficultyFiles},
    {"64/item_effect"},
    {"64/race_type"},
    {"32/stateeffect", 32},
    {"64/elemental", 64, 16},
    {"64/class"},
    {"64/item_booster"},
    {"64/elemental", 64, 8},
    {"64/Fishing"},
    {"64/Fish"},
    {"32/SynergyCondition", 32},
};
static_assert(std::size(sets) == IconType::MAX);

const IconSet& setOf(int iconType) { return sets[std::size_t(iconType)]; }

// The upper limit keeps the addition from overflowing. With a first file of 16 and no remap, index
// 3 gives 19; with difficultyFiles, index 2 gives 91 and index 6 gives -1.
int fileNumber(const IconSet& set, int index) {  // -1: there is none
  if (index < 0 || index > INT32_MAX - set.first) return -1;
  const int number = index + set.first;
  if (set.remap.empty()) return number;
  return std::size_t(number) < set.remap.size() ? set.remap[std::size_t(number)] : -1;
}

std::string pathOf(const IconSet& set, int number) {
  return number < 0 || set.folder.empty() ? "" : fmt::format("media/icons/{}/{}.png", set.folder, number);
}

}  // namespace

// With the type at -1, a later Render() by someone who still holds this object finds no icons and
// draws nothing.
void kv_IconRenderable::dispose() {
  m_iconType = m_index = m_size = -1;
  kv_IBase::dispose();
}

void kv_IconRenderable::Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  kv_IconFactory::RenderIcon(renderer, m_iconType, m_index, m_size, m_size);
}

kv_IconFactory::kv_IconFactory() {
  INST = this;
  for (int type = 0; type < IconType::MAX; ++type)
    if (!setOf(type).folder.empty()) m_icons[std::size_t(type)].emplace();
}

// INST is cleared only if it still names this factory, so that a newer one stays in charge. Doing
// it first makes static calls during the clean-up find nothing.
void kv_IconFactory::dispose() {
  if (INST == this) INST = nullptr;
  DestoryForce();
  kv_IBase::dispose();
}

kv_IconFactory::Icons* kv_IconFactory::iconsOf(int iconType) {
  if (!INST || iconType < 0 || iconType >= IconType::MAX) return nullptr;
  auto& icons = INST->m_icons[std::size_t(iconType)];
  return icons ? &*icons : nullptr;
}

// Asks iconsOf() first, so a type with an edge in the table still gives -1 while there is no
// factory or after Destory().
int kv_IconFactory::GetIconSize(int iconType) { return iconsOf(iconType) ? setOf(iconType).edge : -1; }

// Needs no factory and does not look whether the file exists.
std::string kv_IconFactory::GetIconPath(int iconType, int index) {
  if (iconType < 0 || iconType >= IconType::MAX) return "";
  return pathOf(setOf(iconType), fileNumber(setOf(iconType), index));
}

kv_Resource_Texture* kv_IconFactory::texture(int iconType, int index) {
  Icons* icons = iconsOf(iconType);
  const int number = icons ? fileNumber(setOf(iconType), index) : -1;
  if (number < 0) return nullptr;
  const auto known = icons->textures.find(number);
  // The pool disposes textures without removing them from this map. Such an entry has lost its
  // core, so the picture is loaded anew and the entry replaced.
  if (known != icons->textures.end() && known->second->core()) return known->second.get();

  const auto loading = load(pathOf(setOf(iconType), number));
  if (loading) icons->textures[number] = loading;
  return loading.get();
}

kv_Ref<kv_Resource_Texture> kv_IconFactory::load(const std::string& path) {
  if (!kv_PackFactory::INST().IsExistFile(path)) return kv_Misses::report(kv_MissKind::FILE, path), nullptr;
  // Room is made before the new texture is created. The order is that of loading and not of use:
  // drawing a texture again does not move it back in the queue.
  if (m_pool.IsFull()) m_pool.Dequeue()->dispose();
  auto texture = kv_ResourceFactory::Create<kv_Resource_Texture>(path, kv_ResourceType::ICON);
  if (texture) m_pool.Enqueue(texture);
  return texture;
}

kv_Ref<kv_IconRenderable> kv_IconFactory::renderable(int iconType, int index) {
  Icons* icons = iconsOf(iconType);
  if (!icons) return nullptr;
  // Indexes that share a file still get separate render objects: with difficultyFiles, 0 and 1
  // both lead to file 0, which makes two objects and one texture.
  auto& made = icons->renderables[index];
  if (!made) made = kv_Make<kv_IconRenderable>(iconType, index, setOf(iconType).edge);
  return made;
}

// A missing picture and one that is ready are answered within this call. Otherwise the answer is
// reserved in the resource queue after the load was requested, and the order of that queue makes
// it wait for the load.
kv_Ref<kv_IconRenderable> kv_IconFactory::GetIconAtlas(int iconType, int index, const Ready& onReady) {
  const kv_Resource_Texture* texture = INST ? INST->texture(iconType, index) : nullptr;
  auto icon = texture ? INST->renderable(iconType, index) : nullptr;
  if (!texture || texture->IsReady()) onReady(icon);
  else if (onReady)
    kv_ResourceFactory::ReserveEvent(
        {INST, [=] { onReady(INST->renderable(iconType, index)); }});  // they may all have been taken away meanwhile
  return icon;
}

bool kv_IconFactory::RenderIcon(kv_IRenderer& renderer, int iconType, int index, double width, double height) {
  // Asking for the texture also starts its load, so a caller who draws again later gets the
  // picture without any other request.
  const kv_Resource_Texture* texture = INST ? INST->texture(iconType, index) : nullptr;
  if (!texture || !texture->IsReady()) return false;
  const IconSet& set = setOf(iconType);
  // The picture without its padding is stretched to the wanted size: with an edge of 64, a padding
  // of 1 and a width of 126 the scale is 126 / 63 = 2.
  const double picture = set.edge - set.padding;
  texture->RenderIcon(renderer, -1, 0, 0, 0, width / picture, height / picture);
  return true;
}

// Equipment and costumes are told apart by the slot they are worn in, which indexes the table;
// slot 0 and slots beyond the table give -1. A category that is not listed counts as ITEM_ETC.
int kv_IconFactory::GetIconTypeFromItemInfo(const kv_ItemBaseInfoType* item) {
  // By ItemEquipSlotType.
  constexpr int worn[] = {-1,
                          IconType::ITEM_WEAPON,
                          IconType::ITEM_COS_HAIR,
                          IconType::ITEM_COS_MASK,
                          IconType::ITEM_COS_FACE,
                          IconType::ITEM_COS_HELM,
                          IconType::ITEM_COS_BACK,
                          IconType::ITEM_COS_TOP,
                          IconType::ITEM_COS_PANTS,
                          IconType::ITEM_COS_NECKLACE,
                          IconType::ITEM_ACCESSORY};
  if (!item) return -1;
  switch (item->m_eItem_Category) {
    case ItemCategoryType::Equipment:
    case ItemCategoryType::Costume: {
      const int slot = item->m_eLink_EquipSlot;
      return slot >= 0 && slot < int(std::size(worn)) ? worn[slot] : -1;
    }
    case ItemCategoryType::Structure:
      return IconType::DECO;
    case ItemCategoryType::Material:
      return IconType::ITEM_MATERIAL;
    default:
      return IconType::ITEM_ETC;
  }
}

void kv_IconFactory::Destory(int iconType) {
  Icons* icons = iconsOf(iconType);
  if (!icons) return;
  for (const auto& [index, icon] : icons->renderables) icon->dispose();
  for (const auto& [number, texture] : icons->textures) texture->dispose();
  // This is final for the type: containers are made only in the constructor, so iconsOf() gives
  // null from here on.
  INST->m_icons[std::size_t(iconType)].reset();
}

// Unlike Destory(), this keeps the containers, so pictures load again when they are next asked
// for.
void kv_IconFactory::DestoryForce() {
  for (auto& icons : m_icons) {
    if (!icons) continue;
    for (const auto& [index, icon] : icons->renderables) icon->dispose();
    icons->renderables.clear();
    icons->textures.clear();
  }
  m_pool.Clear(true);
}
