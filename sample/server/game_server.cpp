/*
 * Does the server's work in poll: it accepts connections, serves the frames that have arrived,
 * tells the features who has left, saves the world and only then writes the answers, so that no
 * client hears of what a failed save would lose. Features register their handlers during
 * construction. An exception from a handler is reported and closes that session, while the others
 * go on.
 */
#include "server/game_server.h"

#include <fmt/format.h>

#include <random>

#include "platform/files.h"
#include "protocol/frame.h"
#include "server/game/features.h"

GameServer::GameServer(Settings settings) : m_settings(std::move(settings)) {
  if (platform::fileExists(m_settings.worldFile)) m_world = readWorld(m_settings.worldFile);
  // What save compares with is the world written out again, not the file's own text, so an
  // unchanged world causes no writing.
  m_saved = worldText(m_world);
  m_listener = std::make_unique<TcpListener>(m_settings.port);
  m_settings.port = m_listener->port();
  serveFeatures(*this);
}

GameServer::~GameServer() = default;

void GameServer::add(kv_MessageId id, Handler handler) {
  if (id.direction != kv_MessageId::ToServer || !m_handlers.emplace(id.number, std::move(handler)).second)
    throw std::logic_error(fmt::format("{} is no request, or has a handler already", kv_MessageTypeOf(id).name));
}

void GameServer::poll() {
  while (auto connection = m_listener ? m_listener->accept() : std::nullopt)
    m_sessions.emplace_back(*this, std::move(*connection));
  for (Session& session : m_sessions) {
    session.read(faults.bytesPerPoll);
    serveFrames(session);
  }
  for (Session& session : m_sessions) seeOff(session);
  guarded("a poll", [this] { atPoll(); });
  if (m_touched && !save()) return;
  for (Session& session : m_sessions) session.write(faults.bytesPerPoll);
  // A session that is lost during the writing is still logged in, so it stays until seeOff has
  // told the features in the next poll.
  std::erase_if(m_sessions,
                [](const Session& session) { return session.m_state == Session::Gone && !session.loggedIn(); });
}

void GameServer::serveFrames(Session& session) {
  std::string_view waiting = session.m_in;
  while (session.open()) {
    std::string_view rest = waiting;
    const kv_Frame frame = kv_TakeFrame(rest);
    if (frame.state == kv_Frame::Broken) session.drop();
    if (frame.state == kv_Frame::Incomplete && session.m_peerEnded) session.close();
    if (frame.state != kv_Frame::Whole || !serveFrame(session, frame.number, frame.body)) break;
    // Only now does the frame count as taken; one that has to wait stays in m_in and is parsed
    // anew in the next poll.
    waiting = rest;
  }
  // Of 50 bytes with two whole frames of 20, the last 10 stay as the start of a third.
  session.m_in.erase(0, session.m_in.size() - waiting.size());
}

// False: it has to wait.
bool GameServer::serveFrame(Session& session, int number, std::string_view body) {
  const kv_MessageType* const type = kv_FindMessageType(toServer(number));
  if (!type) return session.drop(), true;
  kv_NetPacket request(*type);
  if (!request.ref().Read(body)) return session.drop(), true;
  const Verdict verdict = faults.received ? faults.received(session, request.view()) : Serve;
  if (verdict == Serve) handle(session, request.view());
  return verdict != Wait;
}

// A stranger cannot make the server fail.
void GameServer::handle(Session& session, kv_MessageView request) {
  const auto handler = m_handlers.find(request.GetID());
  const bool known = handler != m_handlers.end();
  // Before login an unknown request just closes the session; after login it throws below and is
  // reported as a failure.
  if (!session.loggedIn() && (!known || handler->second.needsLogin)) return session.close();
  const bool isServed = guarded(request.type().name, [&] {
    if (!known) throw std::logic_error("there is no handler");
    handler->second.run(session, request);
  });
  if (!isServed) session.close();
}

void GameServer::seeOff(Session& session) {
  if (session.open() || !session.loggedIn()) return;
  guarded("leaving", [&] { atLeaving(session); });
  // This logs the session out, so a second call does nothing. It comes after the callbacks, which
  // can still see whose session it is.
  session.m_account.clear();
}

bool GameServer::guarded(std::string_view what, const std::function<void()>& work) {
  try {
    work();
    return true;
  } catch (const std::exception& error) {
    fail(fmt::format("{}: {}", what, error.what()));
    return false;
  }
}

void GameServer::fail(const std::string& why) {
  fmt::print(stderr, "game server: {}\n", why);
  if (m_settings.failed) m_settings.failed(why);
}

bool GameServer::save() {
  m_touched = false;
  std::string text = worldText(m_world);
  platform::IoError error;
  // m_touched only says that somebody asked for the world; the comparison finds out whether it has
  // changed.
  if (text == m_saved || platform::writeFile(m_settings.worldFile, text, &error))
    return m_saved = std::move(text), true;
  stopListening();
  m_sessions.clear();  // with their answers, which tell of what is not saved
  fail("the world cannot be saved: " + error.text);
  return false;
}

int GameServer::wallClock() const {
  const std::time_t now = m_settings.date();
  std::tm local{};
  localtime_r(&now, &local);
  // With an offset of two hours 7200 is added, so 10:00 UTC reads as 12:00.
  return int(now + local.tm_gmtoff);
}

std::string GameServer::newKey() {
  std::random_device secret;  // not the dice, which may be loaded
  return fmt::format("{:08x}{:08x}{:08x}{:08x}", secret(), secret(), secret(), secret());
}

std::string GameServer::openSession(const std::string& account) {
  const std::string key = newKey();
  m_accountByKey[key] = account;
  return key;
}

const std::string* GameServer::accountOfKey(const std::string& key) const {
  const auto found = m_accountByKey.find(key);
  // The pointer leads into the map, from which no key is erased, so it holds while the server
  // lives.
  return found == m_accountByKey.end() ? nullptr : &found->second;
}

Session* GameServer::sessionOf(std::string_view account) {
  // A closed session that has not been seen off yet does not count as online.
  for (Session& session : m_sessions)
    if (session.open() && session.loggedIn() && session.accountName() == account) return &session;
  return nullptr;
}

void GameServer::dropAll() {
  for (Session& session : m_sessions) session.drop();
}
