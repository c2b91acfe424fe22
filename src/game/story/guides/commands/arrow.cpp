/*
 * Shows a guide arrow either as a small layer over the screens or as an effect on a temporary
 * entity in the world. Begin and TestDrive both go through show(), which first removes the
 * previous arrow, so there is at most one. hide() undoes both kinds and may be called repeatedly,
 * since it empties the members it releases. Both kinds undo the guide's darkening, so the arrow
 * keeps its full brightness.
 */
#include "game/story/guides/commands/arrow.h"

#include <array>

#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "game/actors/entities/local_entity.h"
#include "game/story/guides/commands/placement.h"
#include "game/story/guides/commands/screen_black.h"
#include "game/story/portraits/portrait_picture.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "resource/texture.h"
#include "ui/controls/image_loadable.h"
#include "ui/screens/owned_screen.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"

using Arrow = kv_InformationCmd_Arrow;
using Type = InformationArrowType;
using Vars = kv_ConstVars;

namespace {

// Looks up the clockwise or counter-clockwise turn by table index: direction 2 gives 90 and 5
// gives 315. Values outside 0 to 8 give 0, so an unknown direction leaves the picture unturned.
double degreesOf(int direction) {
  constexpr std::array<double, 9> TURNS{0, 270, 90, 0, 180, 315, 225, 45, 135};
  return direction >= 0 && direction < int(TURNS.size()) ? TURNS[std::size_t(direction)] : 0;
}

// Moves the centre to the origin, turns, and moves it back, so the centre stays where it was. With
// the centre at (50, 50), that point goes to (0, 0), is unaffected by the turn and returns to (50,
// 50). Turning alone would swing the picture around its corner.
kv_Matrix3D turnedRound(kv_Point centre, double degrees) {
  kv_Matrix3D matrix = kv_Matrix3D::translation(-centre.x, -centre.y);
  matrix.appendRotation(degrees, kv_Vector3D{0, 0, 1});
  matrix.appendTranslation(centre.x, centre.y);
  return matrix;
}

}  // namespace

Arrow::~kv_InformationCmd_Arrow() = default;

void Arrow::dispose() {
  hide();
  kv_InformationCmdOf::dispose();
}

std::string Arrow::TestDrive(std::span<const std::string> args) {
  // All six arguments are required, even for a screen arrow, which ignores the last two. With
  // fewer, nothing changes and an arrow already shown remains.
  if (args.size() < 6) return {};
  kv_InformationArrowType arrow;
  arrow.m_eArrowType = Type::names().value(args[0]);
  arrow.m_eDirectionType = InformationArrowDirectionType::names().value(args[1]);
  arrow.m_eScreen_HAlignment = InformationHAlignmentType::names().value(args[2]);
  arrow.m_eScreen_VAlignment = InformationVAlignmentType::names().value(args[3]);
  if (arrow.m_eArrowType == Type::World)
    arrow.m_nScreen_OffsetX = kv_LeadingInt(args[4]), arrow.m_nScreen_OffsetY = kv_LeadingInt(args[5]);
  show(arrow);
  return {};
}

// One that was kept from an earlier step goes.
bool Arrow::Begin() {
  if (!m_settings) return false;
  kv_InformationCmdOf::Begin();
  show(*m_settings);
  SetCmdState(kv_EInformationCmdState::SHOWN);
  return true;
}

void Arrow::End() {
  hide();
  kv_InformationCmdOf::End();
}

void Arrow::show(const kv_InformationArrowType& arrow) {
  hide();
  if (arrow.m_eArrowType == Type::Screen) showOnScreen(arrow);
  // For this kind the offset fields hold the point on the map itself, not a distance from a side.
  if (arrow.m_eArrowType == Type::World)
    showInWorld({double(arrow.m_nScreen_OffsetX), double(arrow.m_nScreen_OffsetY)});
}

void Arrow::hide() {
  kv_DestroyOwned(m_arrowUI);
  if (const auto entity = std::exchange(m_arrowEntity, nullptr)) {
    // After a change of place another factory may be running, so the entity is removed only if
    // that id still leads to this very object. It is disposed of in either case.
    if (kv_EntityFactory::GetInRunning(entity->ID()) == entity.get()) kv_EntityFactory::Running()->Remove(entity->ID());
    entity->dispose();
  }
  kv_SafeDispose(std::exchange(m_arrowRes, nullptr).get());
}

// The picture is turned rather than the screen, whose place the alignment sets.
void Arrow::showOnScreen(const kv_InformationArrowType& arrow) {
  const int width = Vars::INFORMATION_CMD_ARROW_WIDTH, height = Vars::INFORMATION_CMD_ARROW_HEIGHT;
  // The layer is created without a layout file, so its size and its only child are set by hand.
  m_arrowUI = kv_UIMgr::INST->CreateUI_Immediately("", nullptr, UILayerGroup::TOP);
  if (!m_arrowUI) return;
  m_arrowUI->setWidth(width), m_arrowUI->setHeight(height);
  m_arrowUI->outlivesPages = true;
  // The arrow is only a pointer: it takes no input and has no back key action of its own.
  m_arrowUI->SetInputEnable(false);
  m_arrowUI->SetBackKey(std::nullopt);
  const auto image = kv_ControlFactory::Create<kv_ImageLoadable>();
  image->setWidth(width), image->setHeight(height);
  image->Initialize();
  image->boundfit = true;
  image->setImage(Vars::INFORMATION_CMD_ARROW_RES);
  // The divisions by 2.0 keep half pixels, so a picture with an odd width still turns about its
  // true middle.
  image->setLocalMatrix(turnedRound({width / 2.0, height / 2.0}, degreesOf(arrow.m_eDirectionType)));
  m_arrowUI->AddChild(image);
  placeInView(*m_arrowUI, arrow);
  kv_UIMgr::INST->Active(m_arrowUI->GetID());
  kv_InformationCmd_ScreenBlackSwitch::lightUp(*m_arrowUI);
}

void Arrow::showInWorld(kv_Point at) {
  kv_EntityFactory* const entities = kv_EntityFactory::Running();
  // Without a running factory there is nowhere to register the entity, so it returns before
  // anything is created.
  if (!entities) return;
  m_arrowRes =
      kv_ResourceFactory::Create<kv_Resource_Texture>(Vars::INFORMATION_CMD_ARROW_RES, kv_ResourceType::TEXTURE);
  const auto entity = kv_MakeEntity<Local_CoreEntity>(kv_UID_RANGE::NewNextEmptyUID(EntityType::PROP), 0,
                                                      EntityType::PROP, AllianceType::None);
  entity->ResetPos({at.x, at.y, 0});
  entities->Register(entity);
  m_arrowEntity = entity;
  const auto render = [this](kv_IRenderer& renderer, kv_EffectArgs&) {
    const double width = Vars::INFORMATION_CMD_ARROW_WIDTH, height = Vars::INFORMATION_CMD_ARROW_HEIGHT;
    const kv_Pushed pushed;
    // The light is asked for at each draw, so a darkening that starts or ends later is followed. A
    // null control stands for the world.
    kv_ColorStack::Current().concat(kv_InformationCmd_ScreenBlackSwitch::lightFor(nullptr));
    // hide() empties m_arrowRes, hence the test. The rectangle puts the middle of the picture on
    // the entity: a width of 100 would span -50 to 50.
    if (m_arrowRes) renderPicture(*m_arrowRes, renderer, {-width / 2, -height / 2, width, height});
  };
  kv_EffectMgr::INST->PlayProgramable(entity.get(), DepthType::front, true, nullptr, {this, render},
                                      kv_InformationCmd_ScreenBlackSwitch::EFFECT_MS);
}
