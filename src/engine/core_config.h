#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/remote_config.h"
#include "platform/io_error.h"
#include "platform/notifier.h"

// The client's configuration. The file in the application folder says where content lies, which edition this is and
// where crash reports go, if anywhere; the rest comes from the download host, in at most two requests. One of the two
// events tells the end.
class kv_CoreConfig final : public platform::Notifier {
 public:
  static inline const kv_EventType<> COMPLETE_REMOTE_CONFIG{"complete_remote_config"};
  static inline const kv_EventType<> ERROR_REMOTE_CONFIG{"error_remote_config"};
  static constexpr const char* CONFIG_LOCAL_PATH = "app:/config_local.xml";
  // Where the local file names no other.
  static constexpr const char* CONFIG_REMOTE_DOMAIN = "https://download.example/configs/";

  static inline kv_CoreConfig* INST = nullptr;

  kv_CoreConfig();

  // The life tag tells how far it is: READY, or at most ERROR.
  bool is_loaded_remote_config() const { return VitalTag() == kv_VitalType::READY; }
  bool is_failed_remote_config() const { return VitalTag() <= kv_VitalType::ERROR; }

  // Where content is looked for: first in the working folder. "../" steps lead up from the application folder.
  void ResetDirectory(const std::string& referenceDir, const std::string& workingDir);
  const std::string& ReferenceDir() const { return m_referenceDir; }
  const std::string& WorkingDir() const { return m_workingDir; }
  static std::string AppDir();
  // Whether the path contains that folder.
  bool IsInReferenceDir(std::string_view path) const { return path.find(m_referenceDir) != path.npos; }
  bool IsInWorkingDir(std::string_view path) const { return path.find(m_workingDir) != path.npos; }
  bool IsInValidDir(std::string_view path) const { return IsInReferenceDir(path) || IsInWorkingDir(path); }

  // <core builder_commands="true">, for developers: the virtual server obeys chat lines like "/clear".
  bool allowsBuilderCommands() const { return m_allowsBuilderCommands; }

  static void InitConsVar();  // loads the constant files; a missing one leaves the built-in values

  // The page that is asked to see whether the network can be reached. Where the local file names none, the root of the
  // download host.
  const std::string& reachability_url() const { return m_reachabilityUrl; }

  // What the services of phones know the application by. Empty unless the local file names them.
  const std::string& store_public_key() const { return m_storePublicKey; }
  const std::string& store_package_id() const { return m_storePackageId; }
  const std::string& push_sender_id() const { return m_pushSenderId; }
  std::string operator_setting(const std::string& name) const;  // an element in <operator>. Never log or show one

  const std::string& server_address() const { return m_remote.server_address; }
  int server_port() const { return m_remote.server_port; }
  bool use_pyx_login() const { return m_remote.use_pyx_login; }
  bool use_nuv_login() const { return m_remote.use_nuv_login; }
  bool use_netcafe() const { return m_remote.use_netcafe; }
  bool use_new_setcostume() const { return m_remote.use_new_setcostume; }
  const std::string& client_id() const { return m_remote.client_id; }
  const std::string& pyx_login_page() const { return m_remote.pyx_login_page; }
  const std::string& api_request() const { return m_remote.api_request; }
  const std::string& billing_request() const { return m_remote.billing_request; }
  const std::string& dunnet_request() const { return m_remote.dunnet_request; }

 private:
  ~kv_CoreConfig() override;
  bool readLocal();
  void request();
  void onAnswer(const std::string& answer);
  void onError(const platform::IoError& error);
  void take(kv_RemoteConfig remote);
  void fail(int errorId);

  std::string m_referenceDir, m_workingDir, m_remoteUrl, m_reachabilityUrl;
  std::string m_storePublicKey, m_storePackageId, m_pushSenderId;
  std::map<std::string, std::string> m_operatorSettings;
  kv_RemoteConfig m_remote;
  int m_tryingCounter = 0;
  bool m_allowsBuilderCommands = false;
};
