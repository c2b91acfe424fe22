/*
 * Brings up the client's configuration in two stages. The constructor reads the local XML file,
 * which sets the folders, the pack mode and the address of the remote file, and then sends the
 * request. A good answer passes through onAnswer to take, which stores it, sets the patch address
 * and key, and marks the object ready. A request that fails is sent once more; after that, as
 * after a bad local file or answer, fail sets an error tag. The constant tables are loaded apart
 * from this, by a static call.
 */
#include "engine/core_config.h"

#include <fmt/format.h>

#include <algorithm>
#include <pugixml.hpp>
#include <stdexcept>

#include "base/capabilities_helper.h"
#include "base/debugger.h"
#include "base/events/event_helper.h"
#include "data/constants/const_parser.h"
#include "data/constants/const_vars.h"
#include "engine/game_option.h"
#include "files/domain.h"
#include "files/file_helper.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "platform/files.h"
#include "platform/trace.h"

namespace {

constexpr int CONFIG_REMOTE_RETRY_COUNT = 2;  // attempts in all

std::string folder(const std::string& path) {
  // The closing slash matters to the folder tests, which search for the whole string: "/a/app/" is
  // not found in "/a/app2/x", while "/a/app" would be.
  const std::string absolute = qd_PathHelper::ConvAbsolutePath(qd_PathHelper::PathToSlush(path));
  return absolute.ends_with('/') ? absolute : absolute + "/";
}

pugi::xml_document loadLocal() {
  const std::string path = platform::nativePath(kv_CoreConfig::CONFIG_LOCAL_PATH);
  platform::IoError error;
  const auto text = platform::readFile(path, &error);
  // This throw and the one below end in the catch of readLocal, which turns them into a plain
  // false.
  if (!text) throw std::runtime_error(error.text);
  pugi::xml_document document;
  const auto result = document.load_buffer(text->data(), text->size());
  if (!result) throw std::runtime_error(fmt::format("{}, byte {}: {}", path, result.offset, result.description()));
  return document;
}

// The application folder where the file names none: an empty path would be the root of the disk.
std::string folderIn(const pugi::xml_node& element) {
  const std::string path = element.attribute("path").value();
  return path.empty() ? "app:/" : path;
}

void loadConstants(std::span<const kv_Constant> constants, const std::string& key) {
  const kv_Content content = kv_PackFactory::INST().OpenFile(key);
  // The packs are asked first, then the loose file in the application folder. If neither has it,
  // the parser gets an empty string.
  const std::string json = content.bytes ? *content.bytes : platform::readFile("app:/" + key).value_or("");
  if (!kv_ConstParser::LoadFromBuffer(constants, json))
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, "Failed to load " + key + ": it is no JSON object");
}

}  // namespace

kv_CoreConfig::kv_CoreConfig() {
  INST = this;
  // Sets both folders before anything is read, so they hold usable paths even when the local file
  // cannot be loaded.
  ResetDirectory("app:/", "app:/");
  if (readLocal()) request();
  else qd_EventHelper::DispatchEvent(0, {this, [this] { fail(1); }});  // so that the one who made it hears it
  GameOption::Load();
}

kv_CoreConfig::~kv_CoreConfig() {
  // An instance made later has taken INST over and must keep it.
  if (INST == this) INST = nullptr;
}

bool kv_CoreConfig::readLocal() try {
  const pugi::xml_document document = loadLocal();
  const pugi::xml_node core = document.document_element().child("core");
  kv_Debugger::SetServer(core.child_value("crash_report_url"));
  ResetDirectory(folderIn(core.child("referencedir")), folderIn(core.child("workingdir")));
  kv_PackFactory::INST().setMode(core.attribute("pack_mode").value());
  m_allowsBuilderCommands = core.attribute("builder_commands").as_bool();
  // The default applies when the element is missing and also when it is there but empty.
  const std::string domain = core.child("remote_config_url").text().as_string(CONFIG_REMOTE_DOMAIN);
  // The two parts are joined with no separator. The default address brings its own closing slash,
  // and one from the local file has to fit the file name in the same way.
  m_remoteUrl =
      domain + kv_RemoteConfig::fileName(qd_CapabilitiesHelper::GetAppVersion(), core.child_value("remote_config_key"));
  m_storePublicKey = core.child_value("store_public_key");
  m_storePackageId = core.child_value("store_package_id");
  m_pushSenderId = core.child_value("push_sender_id");
  kv_ConstVars::LOGINHELPER_URL_GOOGLE_STORE = core.child_value("google_store_url");
  kv_ConstVars::LOGINHELPER_URL_APPLE_STORE = core.child_value("apple_store_url");
  for (const pugi::xml_node setting : core.child("operator"))
    m_operatorSettings[setting.name()] = setting.child_value();
  m_reachabilityUrl = core.child_value("reachability_url");
  // The search for a slash starts behind "://", so the first one found ends the host name, and the
  // path after it is cut off. Without a path nothing is found, substr keeps the whole address, and
  // the slash is added just the same.
  if (m_reachabilityUrl.empty()) m_reachabilityUrl = domain.substr(0, domain.find('/', domain.find("://") + 3)) + '/';
  return true;
} catch (const std::exception& error) {
  kv_Debugger::FatalAssert(false, "failed to load 'config_local'", &error);
  return false;
}

std::string kv_CoreConfig::operator_setting(const std::string& name) const {
  const auto found = m_operatorSettings.find(name);
  // An unknown name gives an empty string, the same as an element without text.
  return found == m_operatorSettings.end() ? "" : found->second;
}

void kv_CoreConfig::ResetDirectory(const std::string& referenceDir, const std::string& workingDir) {
  m_referenceDir = folder(referenceDir);
  m_workingDir = folder(workingDir);
  // kv_DOMAIN is given the same two folders, so change them only through this method, or the two
  // will disagree.
  kv_DOMAIN::SetFolders(m_referenceDir, m_workingDir);
}

std::string kv_CoreConfig::AppDir() { return qd_PathHelper::PathToSlush(platform::nativePath("app:/")); }

void kv_CoreConfig::request() {
  // Counted before the request goes out: the first failure finds 1, which is below 2, and asks
  // again; the second finds 2 and gives up with the error's id.
  ++m_tryingCounter;
  qd_FileHelper::Load_Binary_Remote(m_remoteUrl, {this, [this](const std::string& answer) { onAnswer(answer); }},
                                    {this, [this](const platform::IoError& error) { onError(error); }}, true);
}

void kv_CoreConfig::onError(const platform::IoError& error) {
  platform::trace("[config] " + m_remoteUrl + ": " + error.text);
  if (m_tryingCounter < CONFIG_REMOTE_RETRY_COUNT) request();
  else fail(error.id);
}

void kv_CoreConfig::onAnswer(const std::string& answer) {
  auto remote = kv_RemoteConfig::read(answer);
  // An answer that arrives but cannot be parsed is not asked for again: it fails at once with id
  // 1.
  kv_Debugger::FatalAssert(remote.has_value(), "failed to parse 'config_remote'");
  if (remote) take(std::move(*remote));
  else fail(1);
}

void kv_CoreConfig::take(kv_RemoteConfig remote) {
  m_remote = std::move(remote);
  const char* platform = qd_CapabilitiesHelper::IsAndroid() ? "_and" : qd_CapabilitiesHelper::IsIOS() ? "_ios" : "";
  kv_DefPatch::setPATCH_URL(m_remote.patch_url);
  if (!kv_DefPatch::setKEY_PATH(m_remote.patch_key + platform)) return fail(1);
  // The tag is set before the event, so a listener that asks is_loaded_remote_config() gets true.
  SetVitalTag(kv_VitalType::READY);
  dispatch(COMPLETE_REMOTE_CONFIG);
}

void kv_CoreConfig::fail(int errorId) {
  // Whatever the sign of the id, the tag comes out negative: 7 and -7 both give -7, and 0 gives
  // -1. So a failure without an id of its own still counts as one.
  SetVitalTag(-std::max(1, std::abs(errorId)));
  dispatch(ERROR_REMOTE_CONFIG);
}

void kv_CoreConfig::InitConsVar() {
  loadConstants(kv_ConstParser::Vars(), "const/const_vars.dat");
  loadConstants(kv_ConstParser::TIDs(), "const/const_tids.dat");
}
