/*
 * Replays a script of steps against the resource factory and compares the order of what happens
 * with the order written in the script. Each line is a step, followed after an arrow by the calls
 * it should cause; the test writes the text anew with the calls that really came and compares both
 * texts. Core and Inst stand in for real resources and do what the words of their file say,
 * logging to the current Play. Files open when the script says so, not by themselves.
 */
#include "resource/resource_factory.h"

#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <sstream>

#include "base/events/event_helper.h"
#include "files/content.h"
#include "platform/clock.h"

// Plays resource_order.txt, which explains itself.

namespace {

using Words = std::vector<std::string>;
using Answer = kv_Call<int, const kv_Content&>;

struct Play {
  std::map<std::string, Words> files;
  std::multimap<std::string, Answer> opened;
  std::map<std::string, std::vector<kv_Ref<kv_Resource_Inst>>> held;
  std::string log;

  void say(const std::string& what) { log += (log.empty() ? "" : ", ") + what; }
  // The name is logged when the call runs, not when it is reserved. "!pause" also pauses the
  // factory from inside the call.
  void reserve(const std::string& name) {
    kv_ResourceFactory::ReserveEvent([this, name] {
      say(name);
      if (name == "!pause") kv_ResourceFactory::setPause(true);
    });
  }
};
// Cores log here when they are disposed, so it must point to a living scene as long as any of them
// exist.
Play* play = nullptr;

kv_Ref<kv_Resource_Inst> ask(const std::string& name, bool forEver = false) {
  return kv_ResourceFactory::Create(name, kv_ResourceType::BITMAP, {.dontDestoryForce = forEver});
}

class Core : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override {
    play->say("-" + GetURL());
    for (auto& needed : m_needed)
      if (needed) needed->dispose();
    kv_Resource_Core::dispose();
  }

 protected:
  // The words of the file are carried out from left to right. With "b = a ?" the core of b asks
  // for a and then reports -1. Words that start with + are left for CreateInst().
  bool Deserialize(const kv_Content&) override {
    int code = 0;
    for (const std::string& word : play->files[GetURL()]) {
      if (word == "throw") throw std::runtime_error("broken decoder");
      if (word == "silent") return false;
      if (word == "?") code = -1;
      else if (word == "unfinished") code = -799, qd_EventHelper::DispatchEvent(0, {this, [this] { OnDecorded(-1); }});
      else if (word[0] == '!') play->reserve(word);
      else if (word[0] != '+') m_needed.push_back(ask(word));
    }
    // -799 marks a decoder that isn't done: the event sent above reports -1 in a later turn, so
    // nothing may be reported here.
    if (code != -799) OnDecorded(code);
    return true;
  }

 private:
  std::vector<kv_Ref<kv_Resource_Inst>> m_needed;
};

class Inst : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  // Requests made here start after the file itself has been decoded, unlike those of
  // Deserialize().
  bool CreateInst(int code) override {
    play->say(core()->GetURL() + (code ? " " + std::to_string(code) : ""));
    for (const std::string& word : play->files[core()->GetURL()])
      if (word[0] == '+') m_later = ask(word.substr(1));
    return kv_Resource_Inst::CreateInst(code);
  }
  void dispose() override {
    if (m_later) m_later->dispose();
    kv_Resource_Inst::dispose();
  }

 private:
  kv_Ref<kv_Resource_Inst> m_later;
};

void start(Play& fresh) {
  // Must come before play changes, so that the old cores still log to their own scene.
  kv_ResourceFactory::disposeAll();
  play = &fresh;
  kv_ResourceKinds kinds{};
  kinds[kv_ResourceType::BITMAP] = kv_KindOf<Core, Inst>();
  // Opening a file stores its answer, so arrive() decides when and in which order the files come.
  kv_ResourceFactory::init(
      kinds, {[](std::string_view key) { return play->files.contains(std::string(key)); },
              [](const std::string& key, Answer answer) { play->opened.emplace(key, std::move(answer)); }});
}

void arrive(const std::string& name) {
  const auto first = play->opened.find(name);
  ASSERT_NE(first, play->opened.end()) << name << " was not opened";
  const Answer answer = first->second;
  // Removed before the call, since the answer may open files and so change the map.
  play->opened.erase(first);
  answer(play->files[name] == Words{"unreadable"} ? -1 : 0, {});
}

// rest keeps its leading space, so "reserve a b" logs "a b". A release takes the instance created
// last under that name and needs at least one to be held.
void step(const std::string& verb, const std::string& name, const std::string& rest) {
  if (verb == "create") play->held[name].push_back(ask(name, !rest.empty()));
  if (verb == "reserve") play->reserve(rest.empty() ? name : name + rest);
  if (verb == "arrive") arrive(name);
  if (verb == "release") play->held[name].back()->dispose(), play->held[name].pop_back();
  if (verb == "pause" || verb == "resume") kv_ResourceFactory::setPause(verb == "pause");
  if (verb == "change") kv_ResourceFactory::DestoryForce();
}

TEST(ResourceFactory, KeepsItsOrder) {
  std::ifstream file("tests/resource/resource_order.txt");
  ASSERT_TRUE(file);
  platform::TestClock clock;
  auto scene = std::make_unique<Play>();
  start(*scene);
  std::string line, expected, played;
  while (std::getline(file, line)) {
    expected += line + "\n";
    if (line.empty()) {
      // The new scene is started while the old one still lives, because start() disposes the old
      // cores, which log to it.
      auto next = std::make_unique<Play>();
      start(*next);
      scene = std::move(next);
    }
    const std::string done = line.substr(0, line.find("  →"));
    played += done;
    std::istringstream words(done);
    std::string verb, name, rest;
    words >> verb >> name;
    if (name == "=") {
      for (std::string word; words >> word;) scene->files[verb].push_back(word);
      // Makes an entry also for a file without words, which would otherwise count as missing.
      scene->files[verb];
    } else if (!line.empty() && line[0] != '#') {
      std::getline(words, rest);
      step(verb, name, rest);
      // Runs what is due without letting time pass, so the calls a step causes are logged with
      // that step.
      clock.advance(0);
      const std::string log = std::exchange(scene->log, {});
      if (!log.empty()) played += "  →  " + log;
    }
    played += "\n";
  }
  EXPECT_EQ(played, expected);
  kv_ResourceFactory::disposeAll();
}

}  // namespace
