/*
 * Drives one update as a state machine that step() advances: compare versions, fetch two lists,
 * check the space, install packs, then single files. A step starts at most one request or save,
 * and its answer changes the state that a later step reads. One index in m_progress runs through
 * the packs and then the files, so it picks the current item as well as feeding the main gauge. An
 * error code, once set, keeps step() from starting any further work.
 */
#include "app/launcher/patch_pass.h"

#include <fmt/format.h>

#include "app/launcher/launcher_helper.h"
#include "app/launcher/progress_bars.h"
#include "base/maths/math_helper.h"
#include "base/time/time_helper.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "platform/files.h"
#include "platform/trace.h"
#include "platform/workers.h"

using enum kv_EProgressLauncher;

namespace {

constexpr int UNPACK_MS = 125;  // of a frame

}  // namespace

kv_PatchPass::kv_PatchPass(kv_Ref<kv_ProgressBars> gauges, Ends ends)
    : m_Gage(std::move(gauges)), m_ends(std::move(ends)) {
  m_Gage->SetMessage(".");
}

kv_PatchPass::~kv_PatchPass() = default;

void kv_PatchPass::dispose() {
  m_loader = nullptr;
  m_currentPackFile.reset();
  kv_IBase::dispose();
}

void kv_PatchPass::step(int waitingDots) {
  const bool isAsking = m_eProgress == CHECK_VERSION || m_eProgress == GET_LIST;
  // In the two asking states this line does the waiting, so a second request cannot start while
  // one is out. The pack and file states look at m_loader themselves, because they have a gauge to
  // move meanwhile.
  if (isAsking && !CanNextStep()) m_Gage->SetMessage(std::string(std::size_t(waitingDots), '.'));
  else if (m_lastErrorCode != kv_EErrorCode::NO_ERROR || m_isSaving) return;
  else if (m_eProgress == CHECK_VERSION)
    requestUncached(kv_VERSION_FILE, kv_EErrorCode::ERROR_VERSION_FILE, &kv_PatchPass::onVersion);
  else if (m_eProgress == GET_LIST) getLists();
  else if (m_eProgress == CHECK_SPACE) checkSpace();
  else if (m_eProgress == PATCH_PACK) _Process_Pack();
  else if (m_eProgress == PATCH_FILE) _Process_File();

  if (m_progress.IsDoing())
    m_Gage->SetMainProgress(double(m_progress.TotalLoadedBytes()) / double(m_progress.TotalBytes()));
}

// --- What all steps share ---

void kv_PatchPass::request(const std::string& name, int errorCode, Arrived arrived) {
  m_loader = kv_Make<kv_LoaderInfo>();
  m_loader->TryLoad(qd_PathHelper::GetPatchRemotePath(name, ""),
                    {this, [=, this](int code, std::string bytes) {
                       // The member must be null before the answer is handled, since that is what
                       // lets the next step go on. The local keeps the loader alive for its error
                       // text.
                       const auto loader = std::exchange(m_loader, nullptr);
                       if (code == kv_EErrorCode::NO_ERROR) (this->*arrived)(std::move(bytes));
                       else _PrintError(errorCode, name + ": " + loader->m_ErrorMessage);
                     }});
}

void kv_PatchPass::requestUncached(std::string_view name, int errorCode, Arrived arrived) {
  // The random number makes the address differ from one request to the next, so that a cache on
  // the way is unlikely to answer with an old copy.
  request(fmt::format("{}?no_cache={}", name, qd_MathHelper::RandomRangeInt(0, 9999)), errorCode, arrived);
}

// On a worker, since it first waits until the disk has all the files, which may take seconds.
void kv_PatchPass::saveVersion(std::uint32_t version, kv_Call<> saved) {
  // Set until the worker answers. step() does nothing in between, so the plan and the index stay
  // as they are.
  m_isSaving = true;
  // The worker gets copies of the version and the history and touches no member of the pass, which
  // lives on another thread.
  const auto save = [version, listed = m_plan->history] {
    platform::IoError error;
    kv_InstalledFiles::SaveReached(version, listed, &error);
    return error;
  };
  platform::inBackground<platform::IoError>(save, {this, [this, saved](const platform::IoError& error) {
                                                     m_isSaving = false;
                                                     if (error.id == 0) saved();
                                                     else failToWrite(error, error.id);
                                                   }});
}

void kv_PatchPass::_PrintError(int code, const std::string& message) {
  platform::trace("[launcher] error {}: {}", code, message);
  m_lastErrorCode = code;
  m_ends.failed(code);
}

// A full disk is reported as STORAGE_FULL whatever code the caller passes.
void kv_PatchPass::failToWrite(const platform::IoError& error, int code) {
  _PrintError(platform::isStorageFull(error) ? kv_EErrorCode::STORAGE_FULL : code, error.text);
}

void kv_PatchPass::complete(std::vector<kv_FileHistoryInfo> history) {
  // step() has no branch for READY, so nothing runs after this.
  m_eProgress = READY;
  m_ends.done(std::move(history));
}

// --- Version, lists and space ---

void kv_PatchPass::onVersion(std::string bytes) {
  kv_ByteReader in(bytes);
  const std::uint32_t remote = in.u32();
  if (!in.ok()) return _PrintError(kv_EErrorCode::ERROR_VERSION_FILE, "the version file is too short");
  m_eProgress = GET_LIST;
  // An equal version alone does not end the pass. If the stored history is not whole, the state
  // stays GET_LIST and the lists decide what has to be fetched.
  if (remote != qd_LauncherHelper::Load_LocalVersion()) return;
  kv_FileHistory history = qd_LauncherHelper::Load_FileHistoryInfo();
  if (kv_InstalledFiles::IsWhole(history)) complete(std::move(history.files));
}

// Takes three steps: the first asks for the pack list, the second for the file list, and the third
// adds up the sizes. Packs must be added before files, because currentFile() subtracts the number
// of packs from the shared index: with 3 packs, index 4 is files[1].
void kv_PatchPass::getLists() {
  if (!m_packList)
    return requestUncached(kv_PackFactory::packList(), kv_EErrorCode::ERROR_PACK_LIST, &kv_PatchPass::onPackList);
  if (!m_plan)
    return requestUncached(kv_PackFactory::fileList(), kv_EErrorCode::ERROR_FILE_LIST, &kv_PatchPass::onFileList);
  for (const kv_PackHistoryInfo& pack : m_plan->packs) m_progress.Add(std::uint32_t(pack.dwPackSize));
  for (const kv_FileHistoryInfo& file : m_plan->files) m_progress.Add(file.compressedSize);
  m_eProgress = CHECK_SPACE;
}

void kv_PatchPass::onPackList(std::string bytes) {
  m_packList = kv_PackList::read(bytes);
  if (!m_packList->error.empty()) _PrintError(kv_EErrorCode::ERROR_PACK_LIST, m_packList->error);
}

void kv_PatchPass::onFileList(std::string bytes) {
  kv_FileList list = kv_FileList::read(bytes);
  // The pack list has arrived by now, as getLists() asks for it first. A mismatch is put into the
  // list's own error, so both kinds of failure leave by the next line.
  if (list.error.empty() && !kv_PatchPlan::fitTogether(*m_packList, list)) list.error = "it is older than the packs";
  if (!list.error.empty()) return _PrintError(kv_EErrorCode::ERROR_FILE_LIST, list.error);
  m_plan.emplace(*m_packList, std::move(list));
  if (platform::IoError error; !m_plan->begin(&error)) failToWrite(error, kv_EErrorCode::ERROR_FILE_LIST);
}

void kv_PatchPass::checkSpace() {
  // Measured again after makeRoom(), which is called just when the first comparison fails. Space
  // exactly equal to the need does not suffice.
  const auto hasRoom = [this] { return m_plan->spaceNeeded() < platform::freeSpace("app-storage:/"); };
  if (!hasRoom()) m_plan->makeRoom();
  m_eProgress = hasRoom() ? PATCH_PACK : ERROR;
  if (m_eProgress == ERROR) m_ends.lacksSpace();
}

// --- Packs ---

void kv_PatchPass::_Process_Pack() {
  // The order of these tests is the cycle of one pack: unpack what has arrived, else show the
  // running download, else request the next. With no packs, index 0 equals the size and the files
  // follow at once.
  if (m_currentPackFile) return unpack();
  if (m_loader) return showDownload(), m_progress.SetCurrentLoaded(m_loader->bytesLoaded());
  if (m_progress.iCurrent() == m_plan->packs.size()) {
    m_eProgress = PATCH_FILE;
    return;
  }
  const kv_PackHistoryInfo& pack = currentPack();
  request(
      fmt::format("{}?begin_version={}&end_version={}", kv_PublishedName(pack), pack.dwBeginVersion, pack.dwEndVersion),
      kv_EErrorCode::ERROR_PACK_FILE, &kv_PatchPass::onPack);
  announce("Downloading", pack.szKey);
}

void kv_PatchPass::onPack(std::string bytes) {
  // Taken before the bytes are moved into the pack.
  const auto size = std::int64_t(bytes.size());
  // Built in place, since a _PackFile can be neither copied nor moved: its chunks are views into
  // its own bytes. One with a fault is dropped before any chunk is installed.
  if (const std::string fault = m_currentPackFile.emplace(std::move(bytes)).fault(currentPack()); !fault.empty()) {
    m_currentPackFile.reset();
    return _PrintError(kv_EErrorCode::ERROR_PACK_FILE, currentPack().szKey + ": " + fault);
  }
  m_progress.SetCurrentLoaded(size);
  m_Gage->SetSubProgress(1);
  announce("Decompressing", currentPack().szKey);
}

// Installs chunks until UNPACK_MS have passed and leaves the rest to the next step. The clock is
// read after a chunk, so each call tries at least one, and a slow chunk can overrun the limit.
// Next() is false both at the end and on failure; error.id tells which.
void kv_PatchPass::unpack() {
  _PackFile& pack = *m_currentPackFile;
  const std::int64_t end = qd_TimeHelper::GetTickCount() + UNPACK_MS;
  platform::IoError error;
  while (pack.Next(error) && qd_TimeHelper::GetTickCount() < end) continue;
  m_Gage->SetSubProgress(double(pack.totalCount() - pack.remainCount()) / double(pack.totalCount()));
  if (error.id != 0) return failToWrite(error, error.id);
  if (pack.remainCount() > 0) return;

  m_Gage->SetSubProgress(1);
  const kv_Call<> goOn = [this] {
    m_currentPackFile.reset();
    m_progress.DoNext();
  };
  // Not every pack completes a version. If this one does, its chunks are installed before the
  // number is saved, and goOn waits for that save, so a failed one leaves the index on this pack.
  m_plan->completesVersion(m_progress.iCurrent()) ? saveVersion(pack.endVersion(), goOn) : goOn();
}

// --- Single files ---

void kv_PatchPass::_Process_File() {
  if (m_loader) return showDownload();
  // All packs and files are through. If there were single files, their version is saved now, after
  // the last was installed; saveVersion() has copied the history before finish moves it out.
  if (!m_progress.IsDoing()) {
    const kv_Call<> finish = [this] { complete(std::move(m_plan->history.files)); };
    return m_plan->files.empty() ? finish() : saveVersion(m_plan->fileVersion, finish);
  }
  const kv_FileHistoryInfo& file = currentFile();
  request(fmt::format("{}?version={}", kv_PublishedName(file), file.version), kv_EErrorCode::ERROR_FILE,
          &kv_PatchPass::onFile);
  announce("Downloading", file.key + "._gz");
}

void kv_PatchPass::onFile(std::string bytes) {
  const kv_FileHistoryInfo& file = currentFile();
  // The size is compared before anything is written. Unlike a pack, the file is then installed in
  // one go within the answer.
  if (const std::string fault = file.mismatch(bytes.size()); !fault.empty())
    return _PrintError(kv_EErrorCode::ERROR_FILE, file.key + ": " + fault);
  if (platform::IoError error; !kv_InstalledFiles::Install({.m_Key = file.key, .content = bytes}, &error))
    return failToWrite(error, error.id);
  m_Gage->SetSubProgress(1);
  m_progress.DoNext();
}

// --- The display ---

void kv_PatchPass::announce(const char* work, const std::string& name) {
  // The number is the shared index, counted from 0: with 3 packs and 2 files, the second file
  // reads "(4 / 5)".
  m_Gage->SetMessage(fmt::format("{} : {} ({} / {})", work, name, m_progress.iCurrent(), m_progress.TotalCount()));
}

void kv_PatchPass::showDownload() {
  const std::int64_t total = m_loader->bytesTotal();
  // An unknown size shows as 0, which also avoids dividing by it.
  m_Gage->SetSubProgress(total > 0 ? double(m_loader->bytesLoaded()) / double(total) : 0);
}
