/*
 * Chooses an atlas for a picture by its path and tells when the atlases are settled. The index of
 * the group that accepts a path in kv_AtlasConfig is also the index of its buffer in m_buffers.
 * The static functions reach both through INST, set by the constructor and cleared by dispose().
 * New pictures make a buffer invalid until a flush, which is put off while a lost context
 * recovers.
 */
#include "resource/atlas_factory.h"

#include <algorithm>
#include <pugixml.hpp>
#include <stdexcept>

#include "files/content.h"
#include "files/path_helper.h"
#include "platform/files.h"
#include "render/context3d_manager.h"

// --- The configuration ---

kv_AtlasConfig kv_AtlasConfig::fromFile(const std::string& path) {
  if (!platform::fileExists(path)) return {};
  platform::IoError error;
  const auto text = platform::readFile(path, &error);
  if (!text) throw std::runtime_error("config_atlas: " + error.text);
  return fromXml(*text);
}

kv_AtlasConfig kv_AtlasConfig::fromXml(const std::string& text) {
  std::string message;
  const auto document = kv_ParseXml(text, message);
  // The element is looked for directly below the root. A text that cannot be parsed and one
  // without it both end in the exception.
  const pugi::xml_node groups = document ? document->document_element().child("atlas_config") : pugi::xml_node();
  if (!groups) throw std::runtime_error("failed to read the atlas configuration! - critical " + message);
  kv_AtlasConfig config;
  for (const pugi::xml_node element : groups.children()) {
    if (element.type() != pugi::node_element) continue;
    kv_RegExpFilter group;
    group.DeserializeXMLs(element);
    // "None" replaces group 0 wherever it stands in the file. The others keep their order, which
    // decides between groups that accept the same path.
    if (group.Key() == "None") config.SetNoneBuffer(std::move(group));
    else config.AddBuffer(std::move(group));
  }
  return config;
}

bool kv_AtlasConfig::AddBuffer(kv_RegExpFilter group) {
  // Group 0 is there from the start, so 15 more fit.
  if (m_groups.size() == BUFFER_MAX || qd_PathHelper::ToLower(group.Key()) == "none") return false;
  m_groups.push_back(std::move(group));
  return true;
}

int kv_AtlasConfig::GetBufferType(std::string_view path) const {
  if (path.empty()) return -1;
  const auto group = std::ranges::find_if(m_groups, [&](const kv_RegExpFilter& group) { return group.Test(path); });
  // Group 0 is asked first, so a path it accepts gives -1 even if a later group would take it. The
  // first group added gives 1.
  return group == m_groups.begin() || group == m_groups.end() ? -1 : int(group - m_groups.begin());
}

// --- The atlases ---

kv_AtlasFactory::kv_AtlasFactory(kv_AtlasConfig config) : m_config(std::move(config)) { INST = this; }

void kv_AtlasFactory::dispose() {
  // Cleared first, so that static calls made during the rest find no atlas. A newer factory that
  // has taken over INST keeps it.
  if (INST == this) INST = nullptr;
  m_texts->dispose();
  for (const auto& buffer : m_buffers)
    if (buffer) buffer->dispose();
  m_buffers = {};
  kv_IBase::dispose();
}

int kv_AtlasFactory::GetAtlasBufferType(std::string_view url) { return INST ? INST->m_config.GetBufferType(url) : -1; }

kv_AtlasBuffer* kv_AtlasFactory::buffer(int bufferType) {
  if (!INST || bufferType < 0 || bufferType >= kv_AtlasConfig::BUFFER_MAX) return nullptr;
  auto& buffer = INST->m_buffers[std::size_t(bufferType)];
  if (!buffer) buffer = kv_Make<kv_AtlasBuffer>();
  return buffer.get();
}

kv_Ref<kv_AtlasSpace> kv_AtlasFactory::AllocBitmapData(int bufferType, const kv_LoadedPicture& picture,
                                                       const std::string& url) {
  kv_AtlasBuffer* atlas = buffer(bufferType);
  return atlas ? atlas->AllocBitmapData(picture, url) : nullptr;
}

kv_Ref<kv_AtlasSpace> kv_AtlasFactory::AllocAtf(int bufferType, const kv_Ref<kv_AtfFormat>& container,
                                                const std::string& url) {
  kv_AtlasBuffer* atlas = buffer(bufferType);
  return atlas ? atlas->AllocAtf(container, url) : nullptr;
}

bool kv_AtlasFactory::IsValid() {
  if (!INST) return true;
  // Makes up for a flush that was put off, so this question can itself change the state.
  if (INST->m_isFlushDue) Flush();
  return std::ranges::all_of(INST->m_buffers, [](const auto& buffer) { return !buffer || buffer->IsValid(); });
}

void kv_AtlasFactory::Flush() {
  if (!INST) return;
  kv_Context3DManager* manager = kv_Context3DManager::INST;
  // While buffers are being recovered the flush is only noted. Without a manager there is nothing
  // to wait for.
  INST->m_isFlushDue = manager && manager->IsRecoveringBuffer();
  if (INST->m_isFlushDue) return;
  for (const auto& buffer : INST->m_buffers)
    if (buffer) buffer->Flush();
}

void kv_AtlasFactory::FlushTarget(int bufferType) {
  if (!INST || bufferType < 0 || bufferType >= kv_AtlasConfig::BUFFER_MAX) return;
  // Flushes this one at once, even during a recovery, and does not make a buffer that is not there
  // yet.
  if (const auto& buffer = INST->m_buffers[std::size_t(bufferType)]) buffer->Flush();
}
