/*
 * Reads, writes, removes and lists files, with nativePath() turning prefixed paths into those of
 * the system. Reading goes through toRead(), which outside the storage also looks for a spelling
 * that differs in case. Writing a whole file goes through replace(), where a callback fills a file
 * beside the target and a rename puts it in place. Failures end in fail(), often with errno, which
 * therefore has to be read before another call changes it. The two root folders are found at first
 * use unless they are set, and a shared counter records added and removed names.
 */
#include "platform/files.h"

#include <SDL.h>
#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <set>
#include <system_error>
#include <utility>

#include "platform/system/facts.h"
#include "platform/trace.h"

namespace fs = std::filesystem;

namespace platform {

namespace {

constexpr std::string_view APP = "app:/", STORAGE = "app-storage:/";

// A file that takes the place of another does not count, since the names in the folder stay the
// same.
std::atomic<unsigned> changes = 0;

// Takes over a string that SDL allocated. SDL ends these paths with a separator and "./" has one
// too, so nativePath() can append to the result directly.
std::string folderOf(char* fromSdl) {
  std::string folder = fromSdl ? fromSdl : "./";
  SDL_free(fromSdl);
  return folder;
}
// The string is never freed, so it can still be used while static objects are destroyed at exit.
std::string& appFolder() {
  static std::string& folder = *new std::string(folderOf(SDL_GetBasePath()));
  return folder;
}
std::string& storageFolder() {
  static std::string& folder = *new std::string([] {
    char* const own = SDL_GetPrefPath("", facts().applicationId.c_str());
    if (!own) trace(std::string("[files] what the client keeps goes to the current folder: ") + SDL_GetError());
    return folderOf(own);
  }());
  return folder;
}

// The result is false in every case, so that callers can return it directly. A null `error` means
// that nobody wants the reason.
bool fail(IoError* error, const std::string& path, int id) {
  if (error) *error = {id, path + ": " + std::generic_category().message(id)};
  return false;
}

// Only A to Z change: 'A' is 65 and becomes 97. The bytes of other letters in UTF-8 stay as they
// are and have to match exactly.
char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
bool sameName(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, [](char x, char y) { return lower(x) == lower(y); });
}

// The path as the disk spells it; unchanged when there is nothing of that name.
std::string spelled(const std::string& path) {
  // An exact match wins without any search. Otherwise the parents are corrected first: with
  // data/ui/A.PNG on the disk, "Data/Ui/a.png" first turns "Data" into "data", then "data/Ui" into
  // "data/ui", and only then is the name looked for in there.
  std::error_code error;
  if (path.empty() || fs::exists(path, error)) return path;
  const auto slash = path.find_last_of('/');
  // Without a slash, npos + 1 wraps to 0 and the name is the whole path.
  const auto name = path.substr(slash + 1);
  if (name.empty()) return spelled(path.substr(0, slash)) + '/';
  // For "/Foo" the part before the slash is empty and comes back empty, which makes the folder
  // "/". Without a slash the folder stays empty, so the result gets no "./" in front.
  const auto folder = slash == path.npos ? "" : spelled(path.substr(0, slash)) + '/';
  for (fs::directory_iterator entry(folder.empty() ? "." : folder, error), end; !error && entry != end;
       entry.increment(error)) {
    const auto found = entry->path().filename().string();
    if (sameName(found, name)) return folder + found;
  }
  return path;
}

std::string toRead(const std::string& path) {
  return path.starts_with(STORAGE) ? nativePath(path) : spelled(nativePath(path));
}

// The nearest folder above the path that is there.
std::string existingFolder(const std::string& path) {
  std::error_code error;
  // Made absolute so that the climb has an end: the root has no relative part. If only /a exists,
  // /a/b/c leads to /a/b and then to /a.
  fs::path place = fs::absolute(nativePath(path), error);
  while (!fs::exists(place, error) && place.has_relative_path()) place = place.parent_path();
  return place.string();
}

// Owns one descriptor, which is -1 when opening failed or after close(). O_CLOEXEC keeps it from
// programs that this one starts.
class OpenFile {
 public:
  OpenFile(const std::string& path, int flags) : m_file(open(path.c_str(), flags | O_CLOEXEC, 0644)) {}
  ~OpenFile() { close(); }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;
  explicit operator bool() const { return m_file >= 0; }
  int get() const { return m_file; }
  // The descriptor is given up before it is closed, so the destructor cannot close the same number
  // again after another thread has received it. True when nothing is open.
  bool close() { return m_file < 0 || ::close(std::exchange(m_file, -1)) == 0; }

 private:
  int m_file;
};

// The system may take only a part of the bytes, so the rest is offered again until nothing is
// left.
bool writeAll(int file, std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t written = write(file, bytes.data(), bytes.size());
    // A signal came before anything was written, which is no failure.
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    bytes.remove_prefix(std::size_t(written));
  }
  return true;
}

// Closing is part of the result: an error that shows only then would be lost in the destructor,
// and replace() would put a damaged file in place.
bool writeNew(const std::string& path, std::string_view bytes) {
  OpenFile file(path, O_WRONLY | O_CREAT | O_TRUNC);
  return file && writeAll(file.get(), bytes) && file.close();
}

// Why there is no folder for that file, or 0. Else a full disk would be told as a missing file.
int makeFolderFor(const std::string& target) {
  std::error_code failure;
  const fs::path folder = fs::path(target).parent_path();
  if (!folder.empty()) fs::create_directories(folder, failure);
  return failure.value();
}

bool isThere(const std::string& target) { return access(target.c_str(), F_OK) == 0; }

// As replace() names them: "options.dat.4711.new".
bool isUnfinished(const fs::path& file) {
  // Of "options.dat.4711.new", stem() leaves "options.dat.4711" and its extension is ".4711". The
  // digits are checked from index 1, behind the dot.
  const std::string thread = file.stem().extension().string();
  return file.extension() == ".new" && thread.size() > 1 && thread.find_first_not_of("0123456789", 1) == thread.npos;
}

// Asked for by number, /proc also knows threads that are not the first of their process, and
// gettid() gives such numbers.
bool isWriterAlive(const fs::path& unfinished) {
  return isThere("/proc/" + unfinished.stem().extension().string().substr(1));
}

// Once a run for each folder. Another client may be writing now; the number of an old file's writer has been given
// anew.
void removeUnfinished(const fs::path& folder) {
  static auto& mutex = *new std::mutex;
  static auto& done = *new std::set<std::string>;
  // The lock covers the insertion only. A second thread goes on at once, even while the first is
  // still cleaning the folder.
  if (const std::lock_guard lock(mutex); !done.insert(folder.string()).second) return;
  // A file whose number is in use stays for ten minutes: at 15 minutes it goes although some
  // thread 4711 is running. If its time cannot be read, it stays.
  const auto old = fs::file_time_type::clock::now() - std::chrono::minutes(10);
  std::error_code error, failure;
  for (fs::directory_iterator entry(folder.empty() ? "." : folder, error), end; !error && entry != end;
       entry.increment(error))
    if (isUnfinished(entry->path()) &&
        (!isWriterAlive(entry->path()) || (entry->last_write_time(failure) < old && !failure)))
      unlink(entry->path().c_str());
}

// Has the new content written beside the file, then puts it in the file's place. Each thread has a name of its own for
// it, since the player may start the client twice.
bool replace(const std::string& path, IoError* error, const std::function<bool(const std::string&)>& write) {
  // The new file lies in the target's own folder because a rename works only within one file
  // system.
  const std::string target = nativePath(path), beside = target + "." + std::to_string(gettid()) + ".new";
  const int folderReason = makeFolderFor(target);
  removeUnfinished(fs::path(target).parent_path());
  // Has to be asked before the rename, after which the target is there in any case.
  const bool isAdded = !isThere(target);
  if (write(beside) && std::rename(beside.c_str(), target.c_str()) == 0) {
    changes += isAdded;
    return true;
  }
  // Read before remove(), which may set errno anew. Callbacks must therefore leave their reason in
  // errno. A folder that could not be made comes first, being the cause of what followed.
  const int reason = folderReason ? folderReason : errno;
  std::remove(beside.c_str());
  return fail(error, path, reason);
}

}  // namespace

bool fileExists(const std::string& path) {
  std::error_code error;
  return fs::exists(toRead(path), error);
}

std::optional<std::uint64_t> fileSize(const std::string& path) {
  std::error_code error;
  const auto size = fs::file_size(toRead(path), error);
  return error ? std::nullopt : std::optional<std::uint64_t>(size);
}

std::optional<std::string> readFile(const std::string& path, IoError* error) {
  const auto failed = [&](int id) { return fail(error, path, id), std::nullopt; };
  const OpenFile file(toRead(path), O_RDONLY);
  struct stat facts;
  if (!file || fstat(file.get(), &facts) != 0) return failed(errno);
  // Opening a folder for reading succeeds, so it has to be turned away here.
  if (S_ISDIR(facts.st_mode)) return failed(EISDIR);
  // The size is settled here: what others append during the reading is left out.
  std::string bytes(std::size_t(facts.st_size), '\0');
  std::size_t size = 0;
  while (size < bytes.size()) {
    const ssize_t got = read(file.get(), bytes.data() + size, bytes.size() - size);
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) return failed(errno);
    if (got == 0) break;  // it has become shorter since
    size += std::size_t(got);
  }
  bytes.resize(size);
  return bytes;
}

bool writeFile(const std::string& path, std::string_view bytes, IoError* error) {
  return replace(path, error, [bytes](const std::string& beside) { return writeNew(beside, bytes); });
}

bool writeOneOfMany(const std::string& path, std::string_view bytes, IoError* error) {
  return replace(path, error, [&](const std::string& beside) {
    // ENOENT is as good as success, since there was nothing to remove. replace() has looked for
    // the old file before this runs, so its removal does not count as a change.
    return writeNew(beside, bytes) && (unlink(nativePath(path).c_str()) == 0 || errno == ENOENT);
  });
}

bool appendFile(const std::string& path, std::string_view bytes, IoError* error) {
  const std::string target = nativePath(path);
  const int folderReason = makeFolderFor(target);
  const bool isAdded = !isThere(target);
  OpenFile file(target, O_WRONLY | O_CREAT | O_APPEND);
  if (!file) return fail(error, path, folderReason ? folderReason : errno);
  // Counted before writing, since opening has already created the file even if the write then
  // fails.
  changes += isAdded;
  // O_APPEND writes at the end anyway; this only learns the old length. If 20 of 50 bytes fit
  // behind 100, the file is cut from 120 back to 100.
  const off_t before = lseek(file.get(), 0, SEEK_END);
  errno = 0;  // a disk that takes only a part gives no reason
  if (write(file.get(), bytes.data(), bytes.size()) == ssize_t(bytes.size()))
    return file.close() || fail(error, path, errno);
  // A short write leaves errno at 0 and is told as a full disk, which isStorageFull() recognises.
  const int reason = errno ? errno : ENOSPC;
  if (ftruncate(file.get(), before) != 0) return fail(error, path, errno);  // no half entries
  return fail(error, path, reason);
}

bool copyFile(const std::string& from, const std::string& to, IoError* error) {
  return replace(to, error, [&](const std::string& beside) {
    std::error_code failure;
    fs::copy_file(toRead(from), beside, fs::copy_options::overwrite_existing, failure);
    // The file system library reports through its own error object, but replace() looks at errno.
    errno = failure.value();
    return !failure;
  });
}

bool isStorageFull(const IoError& error) { return error.id == ENOSPC || error.id == EDQUOT; }

bool removeFile(const std::string& path, IoError* error) {
  std::error_code failure;
  // remove() gives false without an error when there is nothing of that name, so the counter stays
  // and the result is still true.
  changes += fs::remove(nativePath(path), failure);
  return !failure || fail(error, path, failure.value());
}

// syncfs() saves the whole file system that holds the folder, so an existing parent serves even
// when the path itself is gone.
bool flushWrites(const std::string& path, IoError* error) {
  const OpenFile folder(existingFolder(path), O_RDONLY);
  return (folder && syncfs(folder.get()) == 0) || fail(error, path, errno);
}

unsigned folderChanges() { return changes; }

std::vector<FolderEntry> listFolder(const std::string& path) {
  std::vector<FolderEntry> entries;
  const std::string folder = toRead(path);
  const std::unique_ptr<DIR, int (*)(DIR*)> listed(opendir(folder.c_str()), closedir);
  while (const dirent* entry = listed ? readdir(listed.get()) : nullptr) {
    const std::string_view name = entry->d_name;
    if (name == "." || name == "..") continue;
    std::error_code unknown;
    // Some file systems do not tell the kind, and a link only says that it is one. Those cost a
    // further look, which follows the link, so a link to a folder counts as a folder.
    const bool isTold = entry->d_type != DT_UNKNOWN && entry->d_type != DT_LNK;
    entries.push_back(
        {std::string(name), isTold ? entry->d_type == DT_DIR : fs::is_directory(fs::path(folder) / name, unknown)});
  }
  std::ranges::sort(entries, {}, &FolderEntry::name);
  return entries;
}

// Also 0 when the space cannot be found out.
std::uint64_t freeSpace(const std::string& path) {
  std::error_code error;
  const auto space = fs::space(existingFolder(path), error);
  return error ? 0 : space.available;
}

std::string nativePath(std::string_view path) {
  if (path.starts_with(APP)) return appFolder() + std::string(path.substr(APP.size()));
  if (path.starts_with(STORAGE)) return storageFolder() + std::string(path.substr(STORAGE.size()));
  return std::string(path);
}

// nativePath() joins without a separator, so the slash is added here: "/opt/x" makes "app:/a.txt"
// into "/opt/x/a.txt".
void setAppFolder(std::string path) { appFolder() = std::move(path) + '/'; }
void setStorageFolder(std::string path) { storageFolder() = std::move(path) + '/'; }

}  // namespace platform
