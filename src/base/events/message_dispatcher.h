#pragma once

#include <cstdint>
#include <map>

#include "objects/ref.h"

class kv_IMessage : public kv_IBase {
 public:
  virtual std::uint32_t Receiver() const = 0;
};

class kv_IMessageReceiver {
 public:
  virtual ~kv_IMessageReceiver() = default;
  virtual bool MessageHandler(kv_IMessage& message) = 0;  // nobody looks at the answer
};

// Brings messages to receivers that are named by number, after a delay on the game clock: it stretches with the game's
// speed and stands still in a pause. Who derives from it knows the receivers.
class kv_MessageDispatcher : public kv_IBase {
 public:
  kv_MessageDispatcher();

  void Send(int delayMS, kv_Ref<kv_IMessage> pMsg);  // without a delay it arrives before this returns
  void clear();
  void dispose() override;

 protected:
  virtual kv_IMessageReceiver* GetReceiver(std::uint32_t UId) = 0;  // null: the message is dropped
  virtual void Discharge(kv_IMessage& pMsg);

 private:
  void Dispatch();
  void WakeInTime();

  std::multimap<std::int64_t, kv_Ref<kv_IMessage>> m_queue;  // by due time
  int m_wakeUp = -1;
};
