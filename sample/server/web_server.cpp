/*
 * Answers the client's web requests from registered handlers, the configuration template and the
 * patch folder. A request enters at answer(), which cuts the query off, lets route() find the
 * reply, notes the path and applies at most one waiting change. m_mutex guards the handlers,
 * changes and paths, and is let go before a handler or a change is called, so these may be slow or
 * use the server themselves. prepareClient() writes files that lead to this server.
 */
#include "server/web_server.h"

#include <filesystem>
#include <future>
#include <stdexcept>

#include "base/text/string_helper.h"
#include "files/patch_plan.h"
#include "files/path_helper.h"
#include "forged_sample.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "platform/loop.h"
#include "protocol/web_request_helper.h"

using qd_StringHelper::ReplaceAll;

namespace {

constexpr std::string_view PATCH = "/patch/";

WebServer::Handler always(std::string body) {
  return [body = std::move(body)](const WebServer::Request&) { return WebServer::Reply{.body = body}; };
}

}  // namespace

WebServer::WebServer(std::string patchFolder, int port)
    : m_patchFolder(std::move(patchFolder)), m_http([this](const Request& request) { return answer(request); }, port) {
  on("/reachable", always(""));
  on("/error/insert", always(""));  // a crash report is only taken: the client has printed it already
  on("/api/info_p/is_latest_version", always(R"({"code": "000"})"));
  on("/api/info_p/is_masking_version", always(R"({"code": "001"})"));
}

// May be called while requests are running: route() copies the handler under the same lock, so a
// call that has begun ends with the old one.
void WebServer::on(const std::string& path, Handler handler) {
  const std::lock_guard lock(m_mutex);
  m_handlers[path] = std::move(handler);
}

void WebServer::onMainThread(const std::string& path, Handler handler) {
  on(path, [handler = std::move(handler)](const Request& request) {
    // The request is bound by copy, since the job runs on another thread.
    const auto job = std::make_shared<std::packaged_task<Reply()>>(std::bind(handler, request));
    std::future<Reply> reply = job->get_future();
    // The loop gets only a weak pointer. After a timeout the job is gone, and a late turn finds
    // nothing to run instead of changing the game for a request already answered with 503. A job
    // that has begun is kept alive by the lock until it ends.
    platform::post([awaited = std::weak_ptr(job)] {
      if (const auto held = awaited.lock()) (*held)();
    });
    // An exception from the handler comes out of get(), on this thread.
    return reply.wait_for(std::chrono::seconds(10)) == std::future_status::ready ? reply.get() : Reply{.status = 503};
  });
}

std::string WebServer::field(const Request& request, const std::string& name) {
  // Without a '?' the smaller value is the last index, and one more is the size, so the query is
  // empty: "/a" takes substr(2), while "/a?b=1" takes substr(3), which is "b=1".
  const std::string query = request.target.substr(std::min(request.target.find('?'), request.target.size() - 1) + 1);
  // The '&' in front of both makes only whole names match: "&name=" is not found in "&nickname=x".
  const std::string form = '&' + (request.method == "GET" ? query : request.body), lead = '&' + name + '=';
  const auto found = form.find(lead);
  if (found == form.npos) return "";
  const auto begin = found + lead.size();
  // For the last field find() gives npos, and substr() stops at the end. Pluses are replaced
  // before the decoding, or a plus sent as %2B would become a space too.
  return qd_WebRequestHelper::DeCodeURL(ReplaceAll(form.substr(begin, form.find('&', begin) - begin), "+", " "));
}

void WebServer::next(const std::string& path, std::function<void(Reply&)> change) {
  const std::lock_guard lock(m_mutex);
  // Changes of one path keep their order in the multimap, and answer() takes the first. For the
  // configuration the path is "/configs/", whatever file is asked for.
  m_changes.emplace(path, std::move(change));
}

std::vector<std::string> WebServer::takePaths(const std::string& prefix) {
  const std::lock_guard lock(m_mutex);
  std::vector<std::string> paths;
  // The whole list is emptied, so paths without the prefix are forgotten as well.
  for (const std::string& path : std::exchange(m_paths, {}))
    if (path.starts_with(prefix)) paths.push_back(path.substr(prefix.size()));
  return paths;
}

// --- Answers ---

// All configurations are one, whatever the version and the edition in their names.
WebServer::Reply WebServer::answer(const Request& request) {
  const std::string path =
      request.target.starts_with("/configs/") ? "/configs/" : request.target.substr(0, request.target.find('?'));
  // The path is noted only after this, so takePaths() does not show a request whose handler is
  // still running.
  Reply reply = route(path, request);
  std::unique_lock lock(m_mutex);
  m_paths.push_back(path);
  const auto [first, end] = m_changes.equal_range(path);
  if (first == end) return reply;
  // Taking the node out makes the change count once, and lets it run without the lock: one that
  // waits holds up no other request.
  const auto change = m_changes.extract(first);
  lock.unlock();
  change.mapped()(reply);
  return reply;
}

WebServer::Reply WebServer::route(const std::string& path, const Request& request) const {
  std::unique_lock lock(m_mutex);
  const Handler handler = m_handlers.contains(path) ? m_handlers.at(path) : nullptr;
  lock.unlock();
  // Registered handlers come first, so one can also stand in for the configuration or a single
  // patch file.
  if (handler) return handler(request);
  if (path == "/configs/") return {.body = platform::deflate(configuration("config_remote.xml"))};
  return path.starts_with(PATCH) ? patchFile(path.substr(PATCH.size())) : Reply{.status = 404};
}

// Android's lists and packs are those of PCs.
WebServer::Reply WebServer::patchFile(const std::string& name) const {
  if (m_patchFolder.empty())
    return name == kv_VERSION_FILE ? Reply{.body = std::string(4, '\0')} : Reply{.status = 404};
  // For example "a_and.lst._gz" becomes "a.lst._gz", and "a.pand._pk" becomes "a._pk".
  const std::string common = ReplaceAll(ReplaceAll(name, "_and.lst._gz", ".lst._gz"), ".pand._pk", "._pk");
  // The name comes from the request and is checked before it is joined to the folder. A refused
  // name gets the same 404 as a missing file.
  auto bytes = qd_PathHelper::IsSafeKey(common) ? platform::readFile(m_patchFolder + "/" + common) : std::nullopt;
  return bytes ? Reply{.body = std::move(*bytes)} : Reply{.status = 404};
}

// --- The client's side ---

// The sample's files name this server as {server} and the game server's port as {port}.
std::string WebServer::configuration(const std::string& name) const {
  const auto text = platform::readFile("sample/server/" + name);
  if (!text) throw std::runtime_error("sample/server/" + name + " is missing; start it in the project's folder");
  // The port is read at each call and is 0 until setGamePort(), which therefore has to come before
  // prepareClient().
  return ReplaceAll(ReplaceAll(*text, "{server}", address()), "{port}", std::to_string(m_gamePort));
}

void WebServer::prepareClient(const std::string& appFolder, const std::string& contentFolder) const {
  const auto copy = [&](const std::string& name, const std::string& target) {
    platform::IoError error;
    if (!platform::writeFile(appFolder + "/" + target, ReplaceAll(configuration(name), "{content}", contentFolder),
                             &error))
      throw std::runtime_error(error.text);
  };
  copy("config_local.xml", "config_local.xml");
  copy("config_atlas.xml", "config_atlas.xml");
  copy("const_vars.json", "const/const_vars.dat");  // the content has none
  // The link cannot be made where one exists. remove() takes away an old link but not what it
  // leads to, and throws on a real folder that is not empty.
  std::filesystem::remove(appFolder + "/install");
  std::filesystem::create_directory_symlink(forgedSample() + "/install", appFolder + "/install");
}
