#pragma once

#include "app/code_tessel.h"
#include "forged_sample.h"
#include "fresh_folder.h"
#include "platform/clock.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "resource/resource_factory.h"
#include "server/http_server.h"
#include "support/offscreen.h"

// The real client on the forged sample, in a window that nobody sees. Its frames come only when the test asks for them.
class SampleClient {
 public:
  static constexpr int FRAME_MS = 20;

  SampleClient(int width, int height)
      : m_stage(kv_Make<platform::Stage>(width, height, kv_Make<platform::GpuLayer>(offscreenWindow(width, height)))) {
    platform::setAppFolder(m_folder.path());
    platform::setStorageFolder(m_folder.path() + "/storage");
    platform::writeFile(m_folder.path() + "/config_local.xml", "<kv><core><referencedir path='" + forgedSample() +
                                                                   "'/><remote_config_url>" + m_server.address() +
                                                                   "/</remote_config_url></core></kv>");
  }
  ~SampleClient() { end(); }

  // Also after end(): with the storage that the client before has left.
  bool start() {
    m_client = kv_Make<code_tessel>();
    m_stage->addChild(m_client);
    return turnsUntil([this] { return m_client->initialized(); });
  }
  void end() {
    if (!m_client) return;
    m_client->dispose();
    m_stage->removeChild(std::exchange(m_client, nullptr).get());
  }

  // Files load in no time, so that every run is alike.
  void frame() {
    turnsUntil(kv_ResourceFactory::IsEmpty);
    m_clock.advance(FRAME_MS);
    m_stage->frame();
  }

  code_tessel* operator->() const { return m_client.get(); }

 private:
  FreshFolder m_folder;
  platform::TestClock m_clock;
  HttpServer m_server{[](auto&) { return HttpServer::Reply{.body = platform::deflate("<config/>")}; }};
  kv_Ref<platform::Stage> m_stage;
  kv_Ref<code_tessel> m_client;
};
