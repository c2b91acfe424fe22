/*
 * Runs the people of the home town: what they say or open when the player reaches them, the
 * gesture they make meanwhile, and the marks drawn above them. ProcessAction prefers a
 * conversation and falls back to a craft store. A conversation goes through talk, which starts the
 * social state, and InteractionFinished asks the same state machine to end it. The table row
 * looked up at construction stays for life and may be null, so each use of it checks first.
 */
#include "game/town/entities/home_npc.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/building_tables.h"
#include "engine/core_engine.h"
#include "game/actors/entities/entity_making.h"
#include "game/actors/entities/mouse_pointer_helper.h"
#include "game/chat/chat_manager.h"
#include "game/menu/building_info_helper.h"
#include "game/menu/navi_handler.h"
#include "game/quests/interaction_manager.h"
#include "game/story/information_manager.h"
#include "game/story/portrait_manager.h"
#include "model/model.h"
#include "model/shared_resource.h"
#include "render/render_stacks.h"
#include "resource/icon_factory.h"
#include "world/entities/entity_helper.h"
#include "world/states/map_fsm_mgr.h"

namespace {

constexpr double MARK_SCALE = 1.5, MARK_SIZE = 64;

struct SocialArgs final : kv_IBase {
  explicit SocialArgs(int type) : socialType(type) {}
  const int socialType;
};

// Goes with a gesture, if the model has one, until it is told to end.
class State_Social final : public State_Loop {
 public:
  State_Social() : State_Loop(kv_FsmType::SOCIAL) {}

  // False leads back to idling.
  bool Enter(fsm_IEntity& entity, kv_IBase* data) override {
    // A request without SocialArgs casts to null and is refused, just like the one that carries
    // the end value.
    const auto* const args = dynamic_cast<SocialArgs*>(data);
    const auto& npc = static_cast<Home_Npc&>(entity);
    // The gesture is looked up for the direction the NPC faces now, so a caller that wants to turn
    // it must do so before asking for this state.
    return args && args->socialType != Home_Npc::FSM_SOCIAL_INTERACTION_END && npc.IsModelReady() &&
           npc.Model()->Has(m_animationType, npc.DIR()) && State_Loop::Enter(entity, data);
  }
};

class HomeTown_NpcFsmMgr final : public fsm_CoreFsmMgr {
 public:
  explicit HomeTown_NpcFsmMgr(Home_Npc& owner) : fsm_CoreFsmMgr(owner, kv_Make<State_Loop>(kv_FsmType::IDLE)) {}
  bool Init() override { return _RegisterState(kv_Make<State_Social>()); }
};

}  // namespace

Home_Npc::Home_Npc(std::uint32_t id, int cid)
    : Actor_CoreEntity(id, cid, EntityType::NPC, AllianceType::Blue, ""), m_info(kv_DataFactory::NPC().Get(cid)) {
  if (m_info) setCharActCid(m_info->m_cidActCID);
}

kv_Ref<fsm_CoreFsmMgr> Home_Npc::CreateFsmManager() { return fsm_MakeMachine<HomeTown_NpcFsmMgr>(*this); }

void Home_Npc::onDress() {
  if (m_info) ActorCreateHelper::dress(*this, m_info->m_EquipResource);
}

bool Home_Npc::CanPicking(kv_Point screen, const kv_IGeometryWorld& world) {
  const bool canPick = Actor_CoreEntity::CanPicking(screen, world);
  qd_MousePointerHelper::ChangeWithEntityPicking(this, kv_eMousePointerType::CHAT, canPick);
  return canPick;
}

// --- The player has come ---

// By the conversation that it offers. Asking must not begin it: the player may be talking to somebody else.
int Home_Npc::greeting() const {
  // With nothing on offer the result is 38. An offer whose row is missing gives 0, a reward icon
  // 37, a progress icon 36, and an offer with another icon 38 again.
  enum : int { PROGRESS = 36, REWARD = 37, TALK = 38 };
  const int offered = InteractionMgr::INST().offeredBy(CID());
  if (offered == InteractionMgr::NONE) return TALK;
  const auto* const row = kv_DataFactory::NpcInterractiveInfo().Get(offered);
  if (!row) return 0;
  if (row->m_eInteraction_Icon == InteractionMarkType::Reward) return REWARD;
  return row->m_eInteraction_Icon == InteractionMarkType::Progress ? PROGRESS : TALK;
}

void Home_Npc::ProcessAction() {
  // While an information group is running, the visit does nothing, so no second conversation or
  // store opens over it.
  if (kv_InformationManager::RunningInfoGroup() != 0) return;
  InteractionMgr& interactions = InteractionMgr::INST();
  // Binding comes first because the two calls after it ask for this NPC's current interaction. A
  // bound conversation returns at once, so the store stays closed during that visit.
  interactions.BindSpecificNpcInteraction(CID());
  if (interactions.IsNpcInteraction(CID())) return talk(interactions.GetCurNpcInteractionInfo(CID()));

  // Goes from the NPC to a building level and from there to the building. A missing row at either
  // step, or a building with another function than craft, ends the visit quietly.
  const kv_BuildingLevelInfoType* const level = qd_BuildingInfoHelper::FindBuildingingLevelInfoFromNpcCID(CID());
  const auto* const building = level ? kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID) : nullptr;
  if (building && building->m_eBuildingFunction == BuildingFunctionType::Craft)
    NaviHandler::INSTANCE().OnUI_StoreCraft(level);
}

void Home_Npc::talk(int interactionCid) {
  if (interactionCid == InteractionMgr::NONE) return;
  Chatting_Mgr::INST().DeActiveCurrentChattingUI();
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  // Facing the player comes before socialize below, since the social state checks for a gesture in
  // the current direction. Without a scene or a player the NPC keeps its old direction.
  if (const auto* const player = kv_RunningScene() ? kv_RunningScene()->Player() : nullptr)
    setDIR(qd_EntityHelper::ConvDirDef_FromTo(CurPos(), player->CurPos()));
  // Without a portrait manager no conversation would ever report its end, so the gesture is not
  // started either.
  if (!PortraitMgr::INST) return;
  PortraitMgr::INST->PlayInteraction(interactionCid,
                                     {this, [this](bool isOpenStory) { InteractionFinished(isOpenStory); }}, false,
                                     [] { InteractionMgr::INST().PlayInteractionNextAction(); });
  socialize(FSM_SOCIAL_INTERACTION_START);
}

void Home_Npc::InteractionFinished(bool) { socialize(FSM_SOCIAL_INTERACTION_END); }

// Start and end both travel as a request for the same state. The end works because State_Social
// refuses to be entered with it, which leads back to idling.
void Home_Npc::socialize(int socialType) {
  if (FSM()) FSM()->TryChangeState(kv_FsmType::SOCIAL, kv_Make<SocialArgs>(socialType));
}

// --- The marks over its head ---

void Home_Npc::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  Actor_CoreEntity::InRender(renderer, args);
  // The pushed matrix lasts for this block only, so the offset and scale of one mark do not carry
  // over to the next.
  if (m_nInteractionIconIdx > 0) {
    const kv_Pushed pushed;
    placeMark(16, -Bounds().height);
    kv_IconFactory::RenderIcon(renderer, IconType::ETC_64, m_nInteractionIconIdx, MARK_SIZE, MARK_SIZE);
  }
  // The material is shared and may not exist yet. The recipe mark is then left out for this frame,
  // while the flag stays set for later ones.
  const kv_Resource_Material* const material =
      qd_SharedResource::INST ? qd_SharedResource::INST->UICommonMaterial() : nullptr;
  if (m_bRecipeNoti && material) {
    const kv_Pushed pushed;
    placeMark(-32, -(ViewAABB()->height + MARK_SIZE));
    material->Render(renderer, kv_ConstVars::HOMENPC_MATERIAL_NEWRECIPE);
  }
}

// A large figure has marks of the usual size.
void Home_Npc::placeMark(double x, double y) const {
  kv_Matrix3D& matrix = kv_MatrixStack::Current();
  // The offset goes in before both scales, so these change the size of the mark but not the
  // distance given by the caller.
  matrix.prependTranslation(x, y);
  if (IsModelReady()) {
    const kv_Matrix3D& own = Model()->Core()->LocalMatrix();
    // Cancels enlargement only: a model scaled by 2 gets a factor of 0.5, and the mark ends at its
    // usual 1.5. A model scaled by 0.8 is left alone, so its mark shrinks along with it.
    if (own.xAxis()[0] > 1) matrix.prependScale(1 / own.xAxis()[0], 1 / own.yAxis()[1]);
  }
  matrix.prependScale(MARK_SCALE, MARK_SCALE);
}
