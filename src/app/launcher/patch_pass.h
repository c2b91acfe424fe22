#pragma once

#include <optional>

#include "app/launcher/launcher_types.h"
#include "app/launcher/loader_info.h"
#include "app/launcher/pack_file.h"
#include "app/launcher/total_progress.h"
#include "files/patch_plan.h"

class kv_ProgressBars;

// One attempt to bring the installed data to the server's version: a step each frame, one download at a time. It ends
// in exactly one of its three calls, and a retry is a new pass. Wherever it stops, or the program is killed, the stored
// version claims no more than is installed, and the next pass goes on after the last whole pack.
class kv_PatchPass final : public kv_IBase {
 public:
  struct Ends {
    kv_Call<std::vector<kv_FileHistoryInfo>> done;  // with all that is installed
    kv_Call<int> failed;                            // with a kv_EErrorCode
    kv_Call<> lacksSpace;
  };

  kv_PatchPass(kv_Ref<kv_ProgressBars> gauges, Ends ends);
  void dispose() override;

  void step(int waitingDots);
  bool isUnpacking() const { return m_currentPackFile.has_value(); }

 private:
  ~kv_PatchPass() override;
  using Arrived = void (kv_PatchPass::*)(std::string bytes);

  bool CanNextStep() const { return m_lastErrorCode == kv_EErrorCode::NO_ERROR && !m_loader && !m_isSaving; }
  void request(const std::string& name, int errorCode, Arrived arrived);
  void requestUncached(std::string_view name, int errorCode, Arrived arrived);
  void saveVersion(std::uint32_t version, kv_Call<> saved);
  void _PrintError(int code, const std::string& message);
  void failToWrite(const platform::IoError& error, int code);
  void complete(std::vector<kv_FileHistoryInfo> history);

  void onVersion(std::string bytes);
  void getLists();
  void onPackList(std::string bytes);
  void onFileList(std::string bytes);
  void checkSpace();

  void _Process_Pack();
  void onPack(std::string bytes);
  void unpack();
  void _Process_File();
  void onFile(std::string bytes);
  const kv_PackHistoryInfo& currentPack() const { return m_plan->packs[m_progress.iCurrent()]; }
  const kv_FileHistoryInfo& currentFile() const { return m_plan->files[m_progress.iCurrent() - m_plan->packs.size()]; }
  void announce(const char* work, const std::string& name);
  void showDownload();

  const kv_Ref<kv_ProgressBars> m_Gage;
  const Ends m_ends;
  kv_EProgressLauncher m_eProgress = kv_EProgressLauncher::CHECK_VERSION;
  int m_lastErrorCode = kv_EErrorCode::NO_ERROR;

  kv_Ref<kv_LoaderInfo> m_loader;  // while an answer is awaited
  bool m_isSaving = false;         // the version
  std::optional<kv_PackList> m_packList;
  std::optional<kv_PatchPlan> m_plan;
  _TotalProgressInfo m_progress;  // the plan's packs, then its files
  std::optional<_PackFile> m_currentPackFile;
};
