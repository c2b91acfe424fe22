/*
 * Keeps one map with its entities, an optional hero and the way through portals to other maps.
 * Opening a sector leads to openMap(), which reads the world, swaps it in through change() and
 * leaves populate() to place the map's entries later. In each update the portals are checked, the
 * camera follows the hero, and the world and the registry advance. When the hero stands on a
 * portal, its animation ends in a call that opens the linked sector. Makers return null for
 * whatever cannot be made, and callers pass that on.
 */
#include "gallery/small_scene.h"

#include "data/data_factory.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/zone_tables.h"
#include "engine/core_engine.h"
#include "engine/game_option.h"
#include "files/pack_factory.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "world/entities/entity_helper.h"
#include "world/entities/map_deco.h"
#include "world/entities/portal.h"
#include "world/entities/uid_range.h"
#include "world/maps/world_env.h"
#include "world/states/core_fsm_mgr.h"

namespace {

constexpr const char* HERO = "media/model/man.bin.xml";
constexpr const char* HERO_WEARS[] = {"media/model/dress_swordsman.equip.xml", "media/model/sword.equip.xml",
                                      "media/model/hair_short.equip.xml"};

// Gives back the entity only if its model could be requested. Otherwise it is disposed here and
// the result is null, so the caller has nothing to clean up.
template <class Entity>
kv_Ref<Entity> withModel(kv_Ref<Entity> entity, std::string_view model) {
  if (entity->Load(model)) return entity;
  entity->dispose();
  return nullptr;
}

std::string_view modelOfProp(int cid) {
  const kv_PropInfoType* row = kv_DataFactory::Prop().Get(cid);
  return row ? row->m_Prop_Resource : std::string_view();
}

kv_Ref<PlainEntity> makeVillager(int cid) {
  const kv_NPCInfoType* row = kv_DataFactory::NPC().Get(cid);
  const auto villager =
      row ? withModel(kv_MakeEntity<PlainEntity>(EntityType::NPC, cid), row->m_NPC_Resource) : nullptr;
  // A villager exists only when the row does, so the row needs no second test.
  if (villager) villager->TryToEquipFile(row->m_EquipResource.m_Resource_BodyEquip);
  return villager;
}

// Takes two lookups: the building's row names a prop, and the prop's row names the model.
kv_Ref<PlainEntity> makeHouse(int cid) {
  const kv_BuildingLevelInfoType* row = kv_DataFactory::BuildingLevelInfoData().Get(cid);
  if (!row) return nullptr;
  const auto house = kv_MakeEntity<PlainEntity>(EntityType::BUILDINGLEVEL_PROP, cid);
  house->setVisibleShadow(false);
  return withModel(house, modelOfProp(row->m_cidResourceProp_Top));
}

kv_Ref<kv_Portal> makePortal(int cid, int index) {
  const auto portal = kv_MakeEntity<kv_Portal>(kv_UID_RANGE::NewNextEmptyUID(EntityType::PORTAL), cid, index);
  return withModel(portal, portal->Info() ? portal->Info()->m_Portal_Resource : "");
}

// Lets null pass through, so that the makers can be nested in the call without a check. The
// position is set before the entity is registered.
kv_Ref<PlainEntity> stand(kv_EntityFactory& entities, kv_Ref<PlainEntity> entity, const kv_Vector3D& position) {
  if (!entity) return nullptr;
  entity->ResetPos(position);
  entities.Register(entity);
  return entity;
}

// The pick box has its y axis the other way round, so y is subtracted in reverse: for a portal at
// (500, 300), the point (510, 280) becomes (10, 20). The model is tested first because the box is
// read through a pointer.
bool isOn(const kv_Portal& portal, const kv_Vector3D& point) {
  const kv_Point local{point.x - portal.CurPos().x, portal.CurPos().y - point.y};
  return portal.IsModelReady() && qd_RectangleHelper::IsInPoint(*portal.PickAABB(), local);
}

}  // namespace

SmallScene::SmallScene() = default;
SmallScene::~SmallScene() = default;

void SmallScene::dispose() {
  m_entities->dispose();
  m_portals.clear();
  m_hero = nullptr;
  // The member is emptied before the world is disposed, so Update() and Render() would already
  // find none.
  if (const auto world = std::exchange(m_world, nullptr)) world->dispose();
  kv_EmptySceneOf::dispose();
}

// --- Maps ---

bool SmallScene::openSector(std::string_view zoneKey, int sector, int destination) {
  return openSector(kv_DataFactory::ZoneEx().Get(ZoneCID::names().value(zoneKey)), sector, destination);
}

bool SmallScene::openSector(const kv_ZoneExInfoType* zone, int sector, int destination) {
  // The zone must have this sector, as it is used directly as an index.
  if (!zone || !openMap(zone->m_vecZoneSector[std::size_t(sector)].m_Resource, destination)) return false;
  // Set only now because change(), called within openMap(), clears both fields. The parameter is a
  // copy of the pointer, so a portal can pass m_zone itself.
  m_zone = zone;
  m_sector = sector;
  return true;
}

bool SmallScene::openMap(const std::string& path, int destination) {
  const auto world = kv_Make<kv_World>();
  // Read into a local first: when this fails, the current map is still untouched.
  if (!world->Deserialize(kv_PackFactory::INST().OpenFile(path), path)) return false;
  // An unknown destination puts the hero at the origin.
  change(world, world->FindDestinationPosition(std::uint32_t(destination), false).value_or(kv_Vector3D{}));
  m_zoom = world->Environment()->CameraWork_DefaultRate();
  // The entries are placed through the resource queue and not at once, with the new world as the
  // owner of the call.
  kv_ResourceFactory::ReserveEvent({world.get(), [this] { populate(); }});
  return true;
}

void SmallScene::openEmpty(int width, int height) {
  const auto world = kv_Make<kv_World>();
  world->Create(std::uint32_t(width), std::uint32_t(height), "");
  change(world, {width / 2.0, height / 2.0});
}

void SmallScene::change(kv_Ref<kv_World> world, const kv_Vector3D& start) {
  // The hero is taken out before the registry is reset and is registered again at the end, so the
  // same figure goes from map to map with its clothes.
  if (m_hero) m_entities->Remove(m_hero->ID());
  m_entities->Reset(int(world->Width()), int(world->Height()));
  m_portals.clear();
  if (m_world) m_world->dispose();
  m_world = std::move(world);
  m_world->Environment()->CopyToAmbientColor();
  // Only openSector() fills this in again. A map opened by its path or an empty one has no zone,
  // and its portals lead nowhere.
  m_zone = nullptr;
  m_sector = 0;
  m_isLeaving = false;
  if (!m_hero) return;
  // Stops what he was doing on the old map, such as a walk to a point there.
  m_hero->FSM()->TryChangeForce(kv_FsmType::IDLE);
  m_hero->ResetPos(start);
  registerHero();
}

void SmallScene::populate() {
  for (const auto& entry : m_world->EntityLayer().Get(kv_MapEntityLayerPack::COMMON)->m_list) place(*entry);
}

// --- Entities ---

bool SmallScene::dressAsHero(kv_FsmEntity& figure) {
  // Only the body decides the result; a piece of clothing that cannot be put on does not make it
  // false.
  if (!figure.Load(HERO)) return false;
  for (const char* clothes : HERO_WEARS) figure.TryToEquipFile(clothes);
  return true;
}

kv_Ref<PlainEntity> SmallScene::addHero(const kv_Vector3D& position) {
  // There is one hero at a time, so a new one replaces the old. If the body does not load, the
  // member ends as null and null is returned.
  if (m_hero) m_hero->dispose();
  m_hero = kv_MakeEntity<PlainEntity>(EntityType::USER, 0);
  if (!dressAsHero(*m_hero)) return m_hero->dispose(), m_hero = nullptr;
  m_hero->ResetPos(position);
  registerHero();
  return m_hero;
}

// Shared by addHero() and change(), so that after a reset the registry gets both the hero and his
// role in the overlap again.
void SmallScene::registerHero() {
  m_entities->Register(m_hero, true);
  m_entities->SetOverlap(m_hero.get());
}

kv_Ref<PlainEntity> SmallScene::addFigure(int entityType, std::string_view model, const kv_Vector3D& position,
                                          int cid) {
  return stand(*m_entities, withModel(kv_MakeEntity<PlainEntity>(entityType, cid), model), position);
}

kv_Ref<PlainEntity> SmallScene::addVillager(int npcCid, const kv_Vector3D& position) {
  return stand(*m_entities, makeVillager(npcCid), position);
}

kv_Ref<kv_FsmEntity> SmallScene::make(const kv_MapEntityInfo& entry) {
  const int cid = entry.m_CId;
  switch (entry.m_eEntityType) {
    case EntityType::PROP:
      return withModel(kv_MakeEntity<kv_MapDeco>(kv_UID_RANGE::NewNextEmptyUID(EntityType::PROP), cid),
                       modelOfProp(cid));
    case EntityType::NPC:
      return makeVillager(cid);
    case EntityType::BUILDINGLEVEL_PROP:
      return makeHouse(cid);
    case EntityType::PORTAL:
      // Stored even when it is null: the position in the list must match the position of the link
      // in the zone's table, which watchPortals() pairs by index.
      return m_portals.emplace_back(makePortal(cid, int(m_portals.size())));
    default:
      return nullptr;
  }
}

kv_Ref<kv_FsmEntity> SmallScene::place(const kv_MapEntityInfo& entry) {
  const auto entity = make(entry);
  // Entries of other types and those without a row or model are skipped, and the rest of the map
  // is still placed.
  if (!entity) return nullptr;
  entity->ResetPosFromPoint({double(entry.m_PosX), double(entry.m_PosY)});
  // A negative width mirrors the figure: scale 0.8 with the flip set gives (-0.8, 0.8).
  entity->setLocalScale({entry.m_hFlip == 1 ? -entry.m_Scale : entry.m_Scale, entry.m_Scale});
  entity->setLocalColor(entry.m_Color);
  entity->setDepthPriority(entry.m_DepthPriority);
  m_entities->Register(entity, entry.m_eEntityType == EntityType::PORTAL);
  return entity;
}

void SmallScene::watchPortals() {
  if (!m_hero || !m_zone || m_isLeaving) return;
  const auto& links = m_zone->m_vecZoneSector[std::size_t(m_sector)].m_vecPortalLinker;
  // Stops at the shorter list, so a portal without a link is ignored.
  for (std::size_t i = 0; i < m_portals.size() && i < links.size(); ++i) {
    if (!m_portals[i] || !isOn(*m_portals[i], m_hero->CurPos())) continue;
    // Set before the animation starts, since the hero still stands there in the following frames
    // and would set it off again. change() clears it.
    m_isLeaving = true;
    // The link is copied because the callback runs after this function has returned, and opening a
    // sector changes the fields it was found through.
    const auto follow = [this, link = links[i]] {
      openSector(m_zone, link.m_nTarget_SectorIndex, link.m_nTarget_DestinationIndex);
    };
    return m_portals[i]->PlayAnimation(kv_FsmType::MakeAnimationType(kv_FsmType::MOVE, 0), {m_world.get(), follow});
  }
}

// --- The frame ---

kv_Rectangle SmallScene::GetSceneViewPort() const {
  const kv_Rectangle screen = kv_EngineINST->GetViewPort();
  // The part of the world that fits on the screen: at zoom 1.25, 1136 by 640 becomes 908 by 512,
  // with fractions cut off. Render() scales by the same zoom, so the two must change together.
  return {0, 0, std::trunc(screen.width / m_zoom), std::trunc(screen.height / m_zoom)};
}

int SmallScene::OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) {
  const kv_Point pointer = ConvertMousePos(mouse.CurPos());
  if (mouse.IsMovingOnce()) m_entities->SetMouseOver(qd_EntityHelper::PickingSimple(pointer));
  // The pointer is in screen coordinates, so the goal is converted to the map's before the walk.
  if (mouse.IsKeyDownOnce(kv_MouseType::LBUTTON) && m_hero) m_hero->walkTo(m_world->ConvScreenToLogic(pointer));
  return kv_ReturnCodeType::S_OK_CONTINUE;
}

void SmallScene::Update(double elapsed) {
  if (!m_world) return;
  const auto followHero = [this] {
    if (m_hero) m_world->OnMoveToCenter(m_hero->CurPos());
  };
  watchPortals();
  followHero();  // the registry looks where the camera is: he may have been put elsewhere
  m_world->Update(elapsed);
  m_entities->Update(elapsed);
  // Once more after the update, because the hero may have moved and the drawing would otherwise
  // lag behind him.
  followHero();
}

void SmallScene::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!m_world) return;
  const kv_Pushed pushed(kv_Matrix3D::scale(m_zoom, m_zoom), LocalColor());
  // Changes the matrix just pushed, so the scene's own matrix acts inside the zoom and goes away
  // with it at the end of the function.
  kv_MatrixStack::Current().prepend(LocalMatrix());
  m_world->Render(renderer, args);
  m_entities->Render(renderer, args);
  // Comes after the entities and so lies over them; lower qualities leave it out.
  if (GameOption::RenderingQuality() == GameOption::RENDERING_QUALITY_HIGH) m_world->RenderAfter(renderer, args);
}
