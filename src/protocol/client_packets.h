#pragma once

#include "protocol/packet_table.h"

class kv_NetSendLocker;

// The client's registry: every message that it sends or takes, with its hook. The physical and the virtual socket work
// on the same two tables. The features register their hooks, called by app/features.cpp:
//   bool Send_BUY_ITEM_REQ(CPacket_BUY_GOODS_REQ& request);       // may change it; false stops it in silence
//   void Recv_BUY_ITEM_RES(const CPacket_BUY_GOODS_RES& answer);  // copies what it keeps
//   packets.onSend(Send_BUY_ITEM_REQ);
//   packets.onAnswers(Recv_BUY_ITEM_RES, Recv_RESELL_ITEM_RES);
// A request without a hook passes. A message has one hook: a second one takes the place of the first.
class kv_DefClientPacket : public kv_IBase {
 public:
  static kv_DefClientPacket& INST();  // after dispose() a new one, without hooks

  kv_DefClientPacket();
  void dispose() override;

  kv_CorePktTable& TableC2S() const { return *m_tableC2S; }
  kv_CorePktTable& TableS2C() const { return *m_tableS2C; }
  kv_NetSendLocker& Locker() const { return *m_locker; }

  // A request holds what its last send left there, which some senders rely on; an answer what came last over TCP.
  template <kv_Message T>
  T& Cached() const {
    return (T::ID.direction == kv_MessageId::ToServer ? TableC2S() : TableS2C()).template Cached<T>();
  }

  // A lambda names its message: onSend<CPacket_MOVE_REQ>([](auto& request) { … }).
  template <kv_Message T, class F>
  void onSend(F hook) {
    static_assert(T::ID.direction == kv_MessageId::ToServer);
    TableC2S().Regist<T>(std::move(hook));
  }
  template <kv_Message T, class F>
  void onAnswer(F hook) {
    static_assert(T::ID.direction == kv_MessageId::ToClient);
    TableS2C().Regist(kv_MessageTypeOf(T::ID), kv_PktHook::of<const T>(std::move(hook)));
  }

  template <class Result, class T, class... Count>
  void onSend(Result (*hook)(T&, Count...)) {
    onSend<std::remove_const_t<T>, decltype(hook)>(hook);
  }
  template <class Result, class T, class... Count>
  void onAnswer(Result (*hook)(const T&, Count...)) {
    onAnswer<T, decltype(hook)>(hook);
  }

  template <class... Hooks>
  void onSends(Hooks*... hooks) {
    (onSend(hooks), ...);
  }
  template <class... Hooks>
  void onAnswers(Hooks*... hooks) {
    (onAnswer(hooks), ...);
  }

 private:
  void RegisterProtocolAll();

  kv_Ref<kv_NetSendLocker> m_locker;
  kv_Ref<kv_CorePktTable> m_tableC2S, m_tableS2C;
};
