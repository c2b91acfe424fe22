/*
 * Points the resource factories at the forged sample, runs the loop until they have loaded, and
 * keeps a line of counts as a drawn text in the text atlas. The line is made only when
 * waitForAll() ends, so drawReport() shows the state of that moment.
 */
#include "gallery/content.h"

#include <fmt/format.h>

#include "files/domain.h"
#include "forged_sample.h"
#include "platform/loop.h"
#include "platform/text_field.h"
#include "render/context3d_manager.h"
#include "world/resource_kinds.h"

Content::Content(kv_AtlasConfig atlases) : m_atlases(kv_Make<kv_AtlasFactory>(std::move(atlases))) {
  kv_DOMAIN::SetFolders(forgedSample(), "");
  kv_ResourceFactory::init(resourceKinds(), kv_ResourceFiles::CONTENT);
}

Content::~Content() {
  m_icons->dispose();
  kv_ResourceFactory::disposeAll();
  // Last, as it was made first.
  m_atlases->dispose();
}

kv_AtlasConfig Content::sampleAtlases() { return kv_AtlasConfig::fromFile("sample/server/config_atlas.xml"); }

void Content::waitForAll() {
  bool isDone = false;
  // The event writes to a local variable, so this must not return before it has fired.
  kv_ResourceFactory::ReserveEvent([&] { isDone = true; });
  while (!isDone) platform::turn(5);
  report();
}

void Content::changeScene() {
  m_icons->DestoryForce();
  kv_ResourceFactory::DestoryForce();
}

void Content::report() {
  kv_TextAtlasBuffer& texts = m_atlases->TextAtlas();
  // Gives back the old line's place, or each report would take up one more.
  texts.Free(m_report);
  const auto [cores, instances, loads] = kv_ResourceFactory::count();
  const auto text = kv_Make<platform::TextField>();
  text->setFormat({.size = 16, .color = 0xFFFFFF});
  text->setAutoSize(true);
  text->setText(
      fmt::format("{} cores, {} instances. {}", cores, instances, kv_Context3DManager::INST->toStringBuffer()));
  m_report = texts.Alloc(text->draw(), nullptr);
}

void Content::drawReport(kv_IRenderer& renderer, double x, double y) {
  m_atlases->TextAtlas().Render(renderer, m_report, x, y);
}
