/*
 * Holds what a map's environment file says and passes its colour and zoom on to the engine and the
 * running scene. The target's id and the zoom flag arise at run time and start afresh with each
 * file.
 */
#include "world/maps/world_env.h"

#include <pugixml.hpp>

#include "base/debugger.h"
#include "data/constants/const_vars.h"
#include "engine/core_engine.h"
#include "files/content.h"
#include "world/entities/entity_factory.h"

namespace {

void setSceneScale(double zoom) {
  if (kv_IRunningScene* scene = kv_RunningScene()) scene->setSceneScale(zoom);
}

}  // namespace

bool kv_WorldEnv::Deserialize(const kv_Content& content, std::string path) {
  // Checked first, so a refused content leaves the old environment in place.
  if (!content.xml) return false;
  *this = {};
  m_path = std::move(path);
  if (!m_file.DeserializeXMLs(content.xml->document_element()))
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, m_path + ": the zoom target is unknown and left out");
  return true;
}

void kv_WorldEnv::CopyToAmbientColor() const {
  if (kv_EngineINST) kv_EngineINST->ResetAmbientColor(m_file.ambientMask, m_file.ambientColor);
}

double kv_WorldEnv::CameraWork_DefaultRate() const {
  return m_file.zoom.value_or(kv_ConstVars::CORERUNNING_ZOOM_DEFAULT);
}

// The old id goes first, so a target that is no longer in view switches IsTargetZoomEnable() off.
void kv_WorldEnv::FindTargetEntity() {
  m_targetId.reset();
  kv_EntityFactory* entities = kv_EntityFactory::Running();
  if (!m_file.target || !entities) return;
  entities->ForEach_Viewport([this](kv_IEntity& entity) {
    if (entity.EType() == m_file.target->entityType && entity.CID() == m_file.target->cid) m_targetId = entity.ID();
    return !m_targetId;
  });
}

// Without a target the flag stays false, and SetBackToDefaultZoom() has nothing to undo.
void kv_WorldEnv::SetChangeToTargetZoom() {
  if (m_file.target && !std::exchange(m_isOnTarget, true)) setSceneScale(m_file.target->zoom);
}

void kv_WorldEnv::SetBackToDefaultZoom() {
  if (std::exchange(m_isOnTarget, false)) setSceneScale(CameraWork_DefaultRate());
}
