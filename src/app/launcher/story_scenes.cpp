/*
 * Reads scenes from XML and walks through the steps of one of them by the clock. start() picks the
 * scene and fills m_Ordering with the indices of its steps; while that is empty, current() is null
 * and Next() does nothing. Next() moves on when a step's time is up, and each return to the
 * beginning shuffles again unless the scene is sequential.
 */
#include "app/launcher/story_scenes.h"

#include <numeric>
#include <pugixml.hpp>

#include "base/maths/math_helper.h"
#include "base/maths/numbers.h"
#include "base/time/time_helper.h"
#include "files/content.h"
#include "files/patch_records.h"
#include "platform/files.h"

namespace {

_storyScene readScene(pugi::xml_node element) {
  // An attribute that is absent reads as an empty string, so such a scene is shuffled.
  _storyScene scene{element.attribute("sequence_order").value() == std::string_view("true"),
                    element.attribute("bgsound").value()};
  for (const pugi::xml_node step : element.children())
    if (step.type() == pugi::node_element)
      scene.m_list.push_back({kv_ToInt(kv_TextNumber(step.attribute("delayMs").value())),
                              step.attribute("resource").value(), step.attribute("tip").value()});
  return scene;
}

std::size_t randomIndex(std::size_t count) { return std::size_t(qd_MathHelper::RandomRangeInt(0, int(count) - 1)); }

}  // namespace

void _storyMgr::load(const std::string& nativePath) {
  const int compression = nativePath.ends_with("._gz") ? kv_ECompressType::DEFLATED : kv_ECompressType::STORED;
  std::string damage;
  const kv_Content content =
      kv_Decode(platform::readFile(nativePath).value_or(""), {compression, kv_EPatchFileType::XML}, damage);
  if (!content.xml) return;
  for (const pugi::xml_node scene : content.xml->document_element().children())
    if (scene.type() == pugi::node_element) m_tableScenes.push_back(readScene(scene));
}

void _storyMgr::start(int scene) {
  m_Ordering.clear();
  m_iScene = scene == RANDOM_SCENE ? randomIndex(m_tableScenes.size()) : std::size_t(scene);
  // Also catches an empty table, where no index is below the size, and a negative number other
  // than RANDOM_SCENE, which is huge as a size_t.
  if (m_iScene >= m_tableScenes.size() || m_tableScenes[m_iScene].m_list.empty()) return;
  m_Ordering.resize(m_tableScenes[m_iScene].m_list.size());
  std::iota(m_Ordering.begin(), m_Ordering.end(), 0);
  shuffle();
  m_iOrder = 0;
  // The counter bounds the search: in a scene of 3 steps without pictures it advances 3 times and
  // stops.
  for (std::size_t skipped = 0; current()->m_resource.empty() && skipped < m_Ordering.size(); ++skipped) advance();
  beginStep();
}

bool _storyMgr::Next() {
  if (!current() || m_nextPieceTick > qd_TimeHelper::GetTickCount()) return false;
  advance();
  beginStep();
  return true;
}

const _storyPiece* _storyMgr::current() const {
  // The order holds indices, not steps: with {2, 0, 1} the first place shows step 2.
  return m_Ordering.empty() ? nullptr : &m_tableScenes[m_iScene].m_list[m_Ordering[m_iOrder]];
}

void _storyMgr::advance() {
  m_iOrder = (m_iOrder + 1) % m_Ordering.size();
  if (m_iOrder == 0) shuffle();
}

void _storyMgr::shuffle() {
  if (m_tableScenes[m_iScene].m_bSequenceOrder) return;
  // Swaps random pairs, two for each step. A pair may be the same place twice, which changes
  // nothing.
  for (std::size_t left = 2 * m_Ordering.size(); left > 0; --left) {
    const std::size_t first = randomIndex(m_Ordering.size()), second = randomIndex(m_Ordering.size());
    std::swap(m_Ordering[first], m_Ordering[second]);
  }
}

// Time counts from now, so a late call of Next() does not shorten the following step.
void _storyMgr::beginStep() { m_nextPieceTick = qd_TimeHelper::GetTickCount() + current()->m_delayMs; }
