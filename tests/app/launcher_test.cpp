/*
 * Runs the launcher inside the test against a web server with a small patch of three packs and
 * three single files. The tests change one reply, the server's lists or the client's storage,
 * launch, and compare three things: the installed files, the saved version and the paths that were
 * asked for. A start with nothing to do asks for the version file alone, so a longer list of paths
 * shows what the launcher thought it lacked. Most tests end with a good start, to show that no
 * trouble stays behind.
 */
#include <unistd.h>

#include <filesystem>

#include "app/small_patch.h"
#include "base/text/string_helper.h"
#include "data/constants/const_vars.h"
#include "files/installed_files.h"
#include "files/pack_factory.h"
#include "support/robot/robot.h"

namespace {

namespace fs = std::filesystem;
using Reply = WebServer::Reply;
using Change = std::function<void(Reply&)>;
using Paths = std::vector<std::string>;

// A full start asks for them in this order, before any pack.
const std::string VERSION_FILE = "version.dat._gz", PACKS = "packlist.lst._gz", FILES = "patchfiles.lst._gz";
// The buttons are found by the text on them, so these must match the popup's labels.
const std::string RETRY = "リトライ", EXIT = "戻る";

std::string errorText(int code) { return fmt::format("パッチ中エラーが発生しました。{}\nリトライしますか？", code); }

// Gives a reply that is well formed but says something else: the body is read as a Record, edited
// and written again. Damage to the bytes themselves is left to shorten() and errorPage().
template <class Record>
Change edited(void (*edit)(Record&)) {
  return [edit](Reply& reply) {
    Record record = Record::read(reply.body);
    edit(record);
    reply.body = record.write();
  };
}

// The order of the members matters: the robot's server is given the patch folder, so the patch has
// to be built first, and web and storage are taken from the robot.
struct Launcher : testing::Test {
  explicit Launcher(bool phone = false) : robot({.phone = phone, .isSeen = phone, .patchFolder = patch.folder()}) {
    fs::remove(robot.rig().folder() + "/install");  // no logos
  }
  // The prompt to tap stands for a finished patch; an error popup would keep this from coming
  // true.
  void awaitTapPrompt() {
    robot.until([&] { return robot.rig().awaitsTap(); });
  }
  // Starts the launcher anew on what is installed, and returns what this one start asked for,
  // without the queries. The log is emptied between end and launch, so no earlier request gets in.
  // It serves for the first start too.
  Paths patchAgain() {
    robot.end();
    web.takePaths("");
    robot.rig().launch();
    awaitTapPrompt();
    return web.takePaths("/patch/");
  }
  void awaitText(const std::string& text) {
    robot.until([&] { return robot.sees(text); });
  }
  // To be called while an error popup is open. It expects the same end as a start without trouble,
  // so a failure must leave nothing that hinders the second attempt.
  void retryFinishes() {
    robot.tap(RETRY);
    awaitTapPrompt();
    EXPECT_EQ(installed(), patch.upTo(SmallPatch::VERSION));
    EXPECT_EQ(kv_InstalledFiles::LoadVersion(), SmallPatch::VERSION);
  }
  SmallPatch::Files installed() const { return SmallPatch::installedIn(storage); }
  // Adds a single file one version above the patch and no pack. The higher number is what makes
  // the client read the lists again.
  void publishLater(const std::string& key, const std::string& content) {
    Publication publication(patch.folder());
    publication.readLists();
    publication.addFile({{.key = key, .patchMode = kv_EPatchMode::Edit}, content}, SmallPatch::VERSION + 1);
    publication.writeLists();
  }

  const SmallPatch patch;
  Robot robot;
  WebServer& web = robot.rig().web();
  const std::string storage = robot.rig().folder() + "/storage";
};

TEST_F(Launcher, AsksForEachThingOnceInOrderAndTellsWhatItDoes) {
  robot.rig().launch();
  // The count runs over packs and single files together: three and three make six, so the first
  // single file comes after 3.
  for (const char* message :
       {"Downloading : p1 (0 / 6)", "Downloading : p3 (2 / 6)", "Downloading : Single/2._gz (3 / 6)"})
    awaitText(message);
  EXPECT_TRUE(robot.sees("76%"));  // by bytes
  awaitTapPrompt();
  EXPECT_EQ(installed(), patch.upTo(SmallPatch::VERSION));
  EXPECT_TRUE(kv_PackFactory::INST().hasPatchInfo("p2/1"));

  Paths asked;
  for (const auto& request : web.requests())
    if (request.target.starts_with("/patch/"))
      asked.push_back(request.target.substr(7, request.target.find("cache=") - 7));
  EXPECT_EQ(asked, (Paths{VERSION_FILE + "?no_", PACKS + "?no_", FILES + "?no_", "p1._pk?begin_version=0&end_version=1",
                          "p2._pk?begin_version=1&end_version=2", "p3._pk?begin_version=2&end_version=3",
                          "Single/2._gz?version=4", "Single/1._gz?version=4", "Single/0._gz?version=4"}));
}

TEST_F(Launcher, ListsAgainOnlyForAnotherVersionOrWithoutASoundHistory) {
  patchAgain();
  const Paths lists{VERSION_FILE, PACKS, FILES};
  EXPECT_EQ(patchAgain(), Paths{VERSION_FILE});
  // The version still matches, so only the broken history can be the reason to ask for the lists.
  // No file is fetched, because those on the disk are right, and the next start is quiet again.
  platform::writeFile(storage + "/sample/filehistory.lst._gz", "damaged");
  EXPECT_EQ(patchAgain(), lists);
  EXPECT_EQ(patchAgain(), Paths{VERSION_FILE});
  kv_InstalledFiles::SaveVersion(9);
  EXPECT_EQ(patchAgain(), lists);
  EXPECT_EQ(patchAgain(), Paths{VERSION_FILE});
}

TEST_F(Launcher, WhatIsMissingOrCutShortIsInstalledAgain) {
  patchAgain();
  // One lost file of version 3 takes the client back to before that version, so the whole pack and
  // the single files after it come again. Packs 1 and 2 stay as they are.
  fs::remove(storage + "/sample/p3/1._gz");
  EXPECT_EQ(patchAgain(),
            (Paths{VERSION_FILE, PACKS, FILES, "p3._pk", "Single/2._gz", "Single/1._gz", "Single/0._gz"}));
  EXPECT_EQ(installed(), patch.upTo(SmallPatch::VERSION));
  // An empty file counts as lost although it exists. It belongs to the last version, so no pack is
  // needed. The key is "Single/1", but on the disk its name is in lower case.
  fs::resize_file(storage + "/sample/single/1._gz", 0);
  EXPECT_EQ(patchAgain(), (Paths{VERSION_FILE, PACKS, FILES, "Single/2._gz", "Single/1._gz", "Single/0._gz"}));
  EXPECT_EQ(installed(), patch.upTo(SmallPatch::VERSION));
  EXPECT_EQ(patchAgain(), Paths{VERSION_FILE});
}

TEST_F(Launcher, AVersionThatComesInTwoPacksIsReachedWithBoth) {
  Publication publication(patch.folder());
  publication.readLists();
  // The second pack that leads from 2 to 3. While it is missing the client must stay at 2, even
  // with the first one installed, and the next start asks for both.
  publication.addPack("p3b", 2, 3, {{{.key = "p3b", .patchMode = kv_EPatchMode::Add}, "second"}});
  publication.writeLists();
  web.next("/patch/p3b._pk", [](Reply& reply) { reply.end = Reply::Cut; });
  robot.rig().launch();
  awaitText(errorText(-6));
  EXPECT_EQ(kv_InstalledFiles::LoadVersion(), 2);
  const Paths asked = patchAgain();
  EXPECT_EQ(Paths(asked.begin() + 3, asked.begin() + 5), (Paths{"p3._pk", "p3b._pk"}));
  EXPECT_EQ(installed().at("p3b._gz"), "second");
  EXPECT_EQ(patchAgain(), Paths{VERSION_FILE});
}

TEST_F(Launcher, WhatAServerListsButNeverSendsIsNotTakenForLost) {
  const std::string path = patch.folder() + "/" + FILES;
  kv_FileList list = kv_FileList::read(readOrThrow(path));
  // In the list of version 1, but in no pack, so the client can never get it. If it were taken for
  // lost, each start would go back to the first pack.
  list.files.push_back({.key = "lost", .version = 1, .compressedSize = 9});
  writeOrThrow(path, list.write());

  web.next("/patch/p3._pk", [](Reply& reply) { reply.end = Reply::Cut; });
  robot.rig().launch();
  awaitText(errorText(-6));
  // The first three paths are the lists, so index 3 is the first download: the client goes on with
  // the third pack, where it was cut off.
  EXPECT_EQ(patchAgain()[3], "p3._pk");
  EXPECT_EQ(patchAgain(), Paths{VERSION_FILE});
  publishLater("Single/1", "later");
  EXPECT_EQ(patchAgain(), (Paths{VERSION_FILE, PACKS, FILES, "Single/1._gz"}));
}

// So a server leaves them whose packs delete what its list still has.
TEST_F(Launcher, AHigherVersionsHistoryExcusesNoMissingFile) {
  patchAgain();
  for (const auto& [name, content] : installed()) fs::remove(storage + "/sample/" + name);
  // The history says that the files are there, under a version above the server's, while the disk
  // has none of them. The disk has to decide.
  kv_InstalledFiles::SaveReached(9, kv_InstalledFiles::LoadHistory());
  patchAgain();
  EXPECT_EQ(installed(), patch.upTo(SmallPatch::VERSION));
}

TEST_F(Launcher, ADoubtDoesNotTakeAnotherServersFilesForTheRightOnes) {
  patchAgain();
  kv_FileHistory history = kv_InstalledFiles::LoadHistory();
  kv_FileHistoryInfo& file = history.files.front();
  file.version = 9;
  // Has the right name and exactly the right size, so neither can give it away; just the version 9
  // in the history tells that it came from elsewhere.
  kv_InstalledFiles::Install({.m_Key = file.key, .content = std::string(file.compressedSize, '?')});
  kv_InstalledFiles::SaveReached(9, history);
  kv_InstalledFiles::DoubtVersion();
  patchAgain();
  EXPECT_EQ(installed(), patch.upTo(SmallPatch::VERSION));
}

TEST_F(Launcher, AFileThatIsNowSpeltOtherwiseStays) {
  patchAgain();
  Publication publication(patch.folder());
  publication.readLists();
  // Differs from "p1/1" in its capital alone, and both lead to the same name on the disk. Deleting
  // this one must not take the other's file.
  publication.addFile({{.key = "P1/1", .patchMode = kv_EPatchMode::Delete}, ""}, 1);
  publication.writeLists();
  // The entry above has an old version, which alone would not make the client read the lists
  // again.
  publishLater("Single/1", "later");
  patchAgain();
  EXPECT_TRUE(installed().contains("p1/1._gz"));
}

TEST_F(Launcher, AVersionThatIsTakenBackIsGoneFromTheClientToo) {
  const FreshFolder before;
  fs::copy(patch.folder(), before.path(), fs::copy_options::recursive);
  publishLater("Single/1", "not so good");
  patchAgain();
  EXPECT_EQ(installed().at("single/1._gz"), "not so good");
  // Puts lists and files back as they were, so the server's version is now lower than the
  // client's. The client has to follow it down and fetch the old content.
  fs::copy(before.path(), patch.folder(), fs::copy_options::recursive | fs::copy_options::overwrite_existing);
  patchAgain();
  EXPECT_EQ(installed(), patch.upTo(SmallPatch::VERSION));
}

// --- Another server that answers once in the place of the right one ---

struct StandIn {
  std::string name;
  std::uint32_t version;
  void (*edit)(kv_FileList& list);
  bool isCutOff = false;  // in the middle of its patch
  friend void PrintTo(const StandIn& standIn, std::ostream* out) { *out << standIn.name; }
};

void deleteAll(kv_FileList& list) {
  for (kv_FileHistoryInfo& file : list.files) file.patchMode = kv_EPatchMode::Delete;
}
void forget(kv_FileList& list) { list.files.clear(); }
// The highest number that 32 bits can hold. No later version can be above it, so a client that
// waited for a higher one would never patch again.
void hurryAhead(kv_FileList& list) { list.version = list.files.front().version = 0xFFFFFFFF; }

const StandIn STAND_INS[] = {{"DeletesAll", 9, deleteAll},
                             {"DeletesAllUnderALowerNumber", 1, deleteAll},
                             {"DeletesAllAndIsGone", 9, deleteAll, true},
                             {"ListsNothing", 9, forget},
                             {"HasTheHighestVersion", 0xFFFFFFFF, hurryAhead}};

struct StoodInFor : Launcher, testing::WithParamInterface<StandIn> {};

TEST_P(StoodInFor, LosesNeitherTheGameNorLaterVersions) {
  const StandIn& other = GetParam();
  patchAgain();
  robot.end();
  web.next("/patch/" + VERSION_FILE, [&](Reply& reply) {
    kv_ByteWriter out;
    out.u32(other.version);
    reply.body = out.bytes;
  });
  web.next("/patch/" + FILES, [&](Reply& reply) {
    kv_FileList list = kv_FileList::read(reply.body);
    other.edit(list);
    // Nobody can send this file, so the start ends with -7 after the list has been read and before
    // the patch is complete.
    if (other.isCutOff) list.files.push_back({.key = "none", .version = 9});
    reply.body = list.write();
  });
  robot.rig().launch();
  other.isCutOff ? awaitText(errorText(-7)) : awaitTapPrompt();

  // The replies were changed for one request each, so this start meets the right server again and
  // has to undo what the other one did.
  patchAgain();
  EXPECT_EQ(installed(), patch.upTo(SmallPatch::VERSION));
  EXPECT_TRUE(kv_PackFactory::INST().hasPatchInfo("p2/1"));
  publishLater("Single/1", "later");
  patchAgain();
  EXPECT_EQ(installed().at("single/1._gz"), "later");
  EXPECT_EQ(patchAgain(), Paths{VERSION_FILE});
}

INSTANTIATE_TEST_SUITE_P(, StoodInFor, testing::ValuesIn(STAND_INS), testing::PrintToStringParamName());

struct AndroidLauncher : Launcher {
  AndroidLauncher() : Launcher(true) {}
};

TEST_F(AndroidLauncher, AsksForItsOwnListsAndItsAchievementButtonDoesNotStartTheGame) {
  const auto png = platform::encodePng(kv_Make<platform::Bitmap>(32, 32, true, 0xFF00FF00)->pixels());
  // Written before the launch, so that the launcher finds it. Its plain green lets one pixel show
  // that the button was drawn where the tap went.
  platform::writeFile("app:/icons/icon_gpg.png", std::string(png.begin(), png.end()));
  const Paths asked = patchAgain();
  EXPECT_EQ(Paths(asked.begin() + 1, asked.begin() + 4),
            (Paths{"packlist_and.lst._gz", "patchfiles_and.lst._gz", "p1.pand._pk"}));
  robot.tapAt({130, 510});
  robot.wait(1000);
  EXPECT_EQ(robot.picture("achievements")->pixel(130, 510), 0xFF00FF00);
  EXPECT_TRUE(robot.rig().awaitsTap());
}

// --- Failures ---

struct Failure {
  // The code goes with the kind of download: -3 for the version, -4 and -5 for the two lists, -6
  // for a pack and -7 for a single file.
  std::string name, path;
  Change change;
  int code;
  std::uint32_t version = 0;  // that has been reached by then
  friend void PrintTo(const Failure& failure, std::ostream* out) { *out << failure.name; }
};

void refuse(Reply& reply) { reply.status = 404; }
void cut(Reply& reply) { reply.end = Reply::Cut; }
void shorten(Reply& reply) { reply.body.resize(reply.body.size() / 2); }  // and says so
// The status is left as it was, so just the content shows that this isn't the file. It is what a
// network with a login page answers.
void errorPage(Reply& reply) { reply.body = "<html>Please log in to this network</html>"; }

const Failure FAILURES[] = {
    {"VersionRefused", VERSION_FILE, refuse, -3},
    {"VersionCut", VERSION_FILE, cut, -3},
    {"VersionShort", VERSION_FILE, shorten, -3},
    {"PackListRefused", PACKS, refuse, -4},
    {"PackListCut", PACKS, cut, -4},
    {"PackListDamaged", PACKS, errorPage, -4},
    {"FileListRefused", FILES, refuse, -5},
    {"FileListCut", FILES, cut, -5},
    {"FileListDamaged", FILES, shorten, -5},
    {"FileListLeadsOutside", FILES, edited<kv_FileList>([](auto& list) { list.files[0].key = "../outside"; }), -5},
    {"FileListOfTheVersionBefore", FILES, edited<kv_FileList>([](auto& list) {
       // The list is sound in itself, with its version and files in agreement, but it doesn't fit
       // the version file that came before it.
       std::erase_if(list.files, [](const auto& file) { return file.version > 2; });
       list.version = 2;
     }),
     -5},
    {"PackRefused", "p2._pk", refuse, -6, 1},
    {"PackCut", "p2._pk", cut, -6, 1},
    {"PackShort", "p3._pk", shorten, -6, 2},
    {"PackIsAnErrorPage", "p1._pk", errorPage, -6},
    {"PackOfOtherVersions", "p2._pk", edited<kv_PackFile>([](auto& pack) { pack.header.dwEndVersion = 4; }), -6, 1},
    {"PackLeadsOutside", "p2._pk", edited<kv_PackFile>([](auto& pack) { pack.chunks[2].m_Key = "../x"; }), -6, 1},
    {"FileRefused", "Single/2._gz", refuse, -7, 3},
    {"FileCut", "Single/2._gz", cut, -7, 3},
    {"FileIsAnErrorPage", "Single/2._gz", errorPage, -7, 3},
};

struct FailedDownload : Launcher, testing::WithParamInterface<Failure> {};

TEST_P(FailedDownload, ShowsItsCodeInstallsNothingOfItAndIsRetried) {
  const Failure& failure = GetParam();
  web.next("/patch/" + failure.path, failure.change);
  robot.rig().launch();
  awaitText(errorText(failure.code));
  // Gives a request that shouldn't be made time to show up, so that the failed path is truly the
  // last one.
  robot.wait(200);
  EXPECT_EQ(web.takePaths("/patch/").back(), failure.path);
  EXPECT_EQ(installed(), patch.upTo(failure.version));
  EXPECT_EQ(kv_InstalledFiles::LoadVersion(), failure.version);
  retryFinishes();
  // Taking the paths above emptied the log, so this counts the retry alone. A full start asks for
  // three lists, three packs and three single files; after a failure at version 1 it is eight, and
  // at version 3 six.
  EXPECT_EQ(web.takePaths("/patch/").size(), 9 - failure.version);  // no finished pack comes again
}

INSTANTIATE_TEST_SUITE_P(, FailedDownload, testing::ValuesIn(FAILURES), testing::PrintToStringParamName());

// A folder in a file's place cannot be replaced.
TEST_F(Launcher, AFileThatCannotBeWrittenIsAnErrorAndTheVersionStays) {
  struct Case {
    const char* file;
    int code;
    std::uint32_t version;
  };
  const Case cases[] = {
      {"filehistory.lst._gz", -5, 0}, {"version.dat", EISDIR, 0}, {"p2/1._gz", EISDIR, 1}, {"single/0._gz", EISDIR, 3}};
  for (const auto& [file, code, version] : cases) {
    SCOPED_TRACE(file);
    const std::string path = storage + "/sample/" + file;
    // Each case begins with nothing installed but a folder where the named file belongs. It is
    // empty, so the plain remove below is enough to clear the way for the retry.
    fs::remove_all(storage);
    fs::create_directories(path);
    robot.rig().launch();
    // Where the write itself fails, the popup shows the system's error number, EISDIR, in place of
    // one of the launcher's negative codes.
    awaitText(errorText(code));
    EXPECT_EQ(kv_InstalledFiles::LoadVersion(), version);
    fs::remove(path);
    retryFinishes();
    robot.end();
  }
}

TEST_F(Launcher, AFullDiskIsToldAsALackOfSpace) {
  const std::string file = storage + "/sample/p2/1._gz";
  platform::writeFile(file, "");  // the folder is tidied now, and not again
  // The launcher writes to this temporary name first, and /dev/full refuses every write for want
  // of space. The launcher runs in this process, so its number in the name is known here.
  fs::create_symlink("/dev/full", fmt::format("{}.{}.new", file, getpid()));
  robot.rig().launch();
  awaitText(kv_ConstVars::LAUNCHER_ERROR_LACK_SPACE);
  EXPECT_EQ(kv_InstalledFiles::LoadVersion(), 1);
  retryFinishes();
}

TEST_F(Launcher, NothingIsFetchedForWhichThereIsNoRoom) {
  const Change huge = edited<kv_PackList>([](auto& list) {  // 16 TB, and 0 in 32 bits
    list.packs.assign(16384, {.szKey = "huge", .dwEndVersion = 1, .dwPackSize = 1 << 30});
  });
  // The packs add up to only 16 MB, but they hold 16384 times 262144 files, which is 2 to the
  // 32nd. With blocks of 4 KB that is 16 TB again.
  const Change inCrumbs = edited<kv_PackList>([](auto& list) {  // as much: each file takes a block
    list.packs.assign(16384, {.szKey = "crumbs", .dwEndVersion = 1, .dwTotalCount = 1 << 18, .dwPackSize = 1 << 10});
  });
  for (const Change& lack : {inCrumbs, huge}) web.next("/patch/" + PACKS, lack);
  robot.rig().launch();
  awaitText(kv_ConstVars::LAUNCHER_ERROR_LACK_SPACE);
  // Both lists are read before the room is judged, and no pack is asked for.
  EXPECT_EQ(web.takePaths("/patch/").back(), FILES);
  robot.tap(EXIT);
  EXPECT_EQ(robot.rig().exitCode(), 0);

  robot.end();
  // The second changed list meets this start, so it fails for want of room as well, and the retry
  // then gets the true one.
  robot.rig().launch();
  retryFinishes();
}

TEST_F(Launcher, WhereThereIsNoRoomOnlyWhatWillBeReplacedAndWhatNoListHasGoes) {
  patchAgain();
  publishLater("Single/1", "later");
  // What must be left: the old "single/1" goes, since a new one is to replace it. The stray file
  // of another server is written after this and so has to be gone too, while the one outside
  // "sample" stays.
  SmallPatch::Files kept = installed();
  kept.erase("single/1._gz");
  for (const char* file : {"/sample/of_another_server._gz", "/other/save._gz"}) platform::writeFile(storage + file, "");
  robot.end();
  web.next("/patch/" + PACKS, edited<kv_PackList>([](auto& list) {
             list.packs.assign(16384, {.szKey = "huge", .dwEndVersion = 5, .dwPackSize = 1 << 30});
           }));
  robot.rig().launch();
  awaitText(kv_ConstVars::LAUNCHER_ERROR_LACK_SPACE);
  EXPECT_EQ(installed(), kept);
  EXPECT_TRUE(fs::exists(storage + "/other/save._gz"));
  // With the true list back, only the replaced file is missing; clearing room has cost no second
  // download of the others.
  EXPECT_EQ(patchAgain(), (Paths{VERSION_FILE, PACKS, FILES, "Single/1._gz"}));
}

// --- The back key and the network ---

TEST_F(Launcher, TheBackKeyOpensAndClosesTheExitPopup) {
  patchAgain();
  // Presses the key and tells whether the exit popup is there afterwards, so the calls below must
  // alternate between true and false.
  const auto pressBack = [&] {
    return robot.rig().input().key(platform::KEY_BACK, true), robot.sees("アプリを終了しますか？");
  };
  EXPECT_TRUE(pressBack());
  EXPECT_FALSE(pressBack());
  EXPECT_TRUE(pressBack());
  robot.tap("いいえ");
  EXPECT_FALSE(robot.rig().exitCode());
  EXPECT_TRUE(pressBack());
  robot.tap("はい");
  EXPECT_EQ(robot.rig().exitCode(), 0);
  robot.wait(1000);
  EXPECT_TRUE(robot.rig().awaitsTap());  // no click went through to the prompt
}

TEST_F(Launcher, ALostNetworkOpensOnePopupUntilItIsBack) {
  patchAgain();
  const auto change = [&] { platform::application().dispatch(platform::NETWORK_CHANGE), robot.wait(100); };
  // Two checks go unanswered, so the popup outlasts the first tap and goes with the second.
  for (int failures = 0; failures < 2; ++failures)
    web.next("/reachable", [](Reply& reply) { reply.end = Reply::Mute; });
  change(), change();
  robot.tap("はい");
  robot.tap("はい");
  change();
  EXPECT_FALSE(robot.sees(kv_ConstVars::LOGINHELPER_DISCONNECTED_POPUP_TEXT));
  // Four fits one check for the first change, one for each tap and one for the last change. The
  // second change came while the popup was open and adds none.
  EXPECT_EQ(web.takePaths("/reachable").size(), 4);
}

}  // namespace
