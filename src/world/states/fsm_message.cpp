/*
 * Delivers messages between entities through one shared post, made by the first DispatchMsg() and
 * given up by reset(). Each letter carries its own registry, so a single receiver serves them all
 * and looks up the entity only on delivery.
 */
#include "world/states/fsm_message.h"

#include "base/events/message_dispatcher.h"
#include "world/states/fsm_interfaces.h"

namespace fsm_Dispatcher {
namespace {

struct Letter final : kv_IMessage, kv_Blocks::Pooled {
  Letter(fsm_IEntityFactory& registry, fsm_Message message) : registry(&registry), message(std::move(message)) {}
  std::uint32_t Receiver() const override { return message.receiver; }

  // Weak, so that a letter that waits does not keep its registry alive.
  const kv_Weak<fsm_IEntityFactory> registry;
  const fsm_Message message;
};

// An id means something only in its registry, and the client's is not the server's: so all letters come here.
class Post final : public kv_MessageDispatcher, private kv_IMessageReceiver {
  kv_IMessageReceiver* GetReceiver(std::uint32_t) override { return this; }

  bool MessageHandler(kv_IMessage& arrived) override {
    // The unchecked cast holds because DispatchMsg() is the only sender to this post and sends
    // nothing but Letters.
    const auto& letter = static_cast<Letter&>(arrived);
    const auto registry = letter.registry.lock();
    const kv_Ref<fsm_IEntity> receiver = registry ? registry->GetMsgReceiver(letter.Receiver()) : nullptr;
    return receiver && receiver->HandleMessage(letter.message);
  }
};

// The reference itself is never deleted, so no destructor touches it at program exit.
kv_Ref<Post>& post = *new kv_Ref<Post>;

}  // namespace

void DispatchMsg(fsm_IEntityFactory& registry, fsm_Message message, int delayMs) {
  if (!post) post = kv_Make<Post>();
  post->Send(delayMs, kv_Make<Letter>(registry, std::move(message)));
}

void reset() {
  if (const auto old = std::exchange(post, nullptr)) old->dispose();
}

}  // namespace fsm_Dispatcher
