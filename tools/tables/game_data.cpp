/*
 * Loads the constants, the texts and the tables in one blocking call and keeps what is traced
 * meanwhile for loadingLog. The folders and the file history are set before anything is loaded.
 * Each call clears the log of the one before.
 */
#include "tables/game_data.h"

#include "data/data_factory.h"
#include "data/enums/words.h"
#include "data/text_l10n.h"
#include "engine/core_config.h"
#include "files/domain.h"
#include "files/installed_files.h"
#include "files/pack_factory.h"
#include "objects/result.h"
#include "platform/files.h"
#include "platform/loop.h"
#include "platform/trace.h"

namespace {

std::vector<std::string>& traced = *new std::vector<std::string>;

}  // namespace

const std::vector<std::string>& loadingLog() { return traced; }

bool loadGameData(const std::string& content, const std::string& storage) {
  traced.clear();
  platform::setTrace([](std::string_view line) { traced.emplace_back(line); });
  kv_DOMAIN::SetFolders(content, "");
  if (!storage.empty()) platform::setStorageFolder(storage);
  kv_PackFactory::INST().Reset(storage.empty() ? kv_FileHistory().files : kv_InstalledFiles::LoadHistory().files);
  kv_CoreConfig::InitConsVar();
  kv_TextL10N::INST().dispose();
  kv_TextL10N::INST().LoadTextXml();

  kv_Words::keepsUnknown = true;
  // 1 stands for no answer yet. The loop turns the platform until the callback has stored another
  // code, so Initialize has to report one in the end.
  int answer = 1;
  kv_DataFactory::Initialize([&](int code) { answer = code; });
  while (answer == 1) platform::turn(10);
  // From here on, traced lines no longer reach the list.
  platform::setTrace(nullptr);
  return answer == kv_S_OK;
}
