/*
 * Keeps waiting commands in one queue per channel and runs those of a channel in steps. An update
 * first lets go of what is finished, then applies the newest interrupting command, and then starts
 * what may run, so a command can start in the very update in which the one before it ends. Once
 * started, a command belongs to the runner until leave completes and disposes it, or Clear
 * disposes it without completing it.
 */
#include "sound/command_queue.h"

kv_SndCmdQueueMgr& kv_SndCmdQueueMgr::INST() {
  static kv_SndCmdQueueMgr& instance = *new kv_SndCmdQueueMgr;
  return instance;
}

kv_Ref<kv_ICommand> kv_SndCmdQueueMgr::PopNextCmd(int channel) {
  const kv_Ref<kv_ICommand> next = GetNextCmd(channel);
  if (next) queue(channel).pop_front();
  return next;
}

kv_ICommand* kv_SndCmdQueueMgr::GetAtCmdWithExecuteSequenceIndex(int channel, int position) {
  return position >= 1 && position <= GetCmdLength(channel) ? queue(channel)[std::size_t(position - 1)].get() : nullptr;
}

void kv_SndCmdQueueMgr::RemoveCmdBeforeIndex(int channel, int index) {
  // With index 1 and five waiting, the three oldest go and two stay. For a negative index, the
  // failed pop ends the loop.
  while (GetCmdLength(channel) - 1 > index && PopNextCmd(channel)) {
  }
}

void kv_SndCmdQueueMgr::RemoveAllCmd() {
  for (Queue& commands : m_queues) commands.clear();
}

void kv_SndCmdQueueMgr::RemoveAllCmdByChannel(int channel) {
  if (channel >= 0 && channel < kv_ESndCmdQueueChannel::MAX) queue(channel).clear();
}

// --- Processing ---
// Commands stop sounds and complete fades, whose listeners may queue more or clear everything: so each is held while it
// is called, and lengths are read anew.

void kv_SndCmdRunner::Update(double elapsed) {
  endFinished(elapsed);
  interrupt();
  startWaiting();
  if (m_executing.size() == 1) kv_Ref(m_executing.front())->OnAlone();
}

void kv_SndCmdRunner::Clear() {
  for (const auto& command : std::exchange(m_executing, {})) command->dispose();
}

void kv_SndCmdRunner::endFinished(double elapsed) {
  // Asked once, so an endless command gives way only to what waited before this loop, not to what
  // a listener adds during it.
  const bool isAwaited = kv_SndCmdQueueMgr::INST().GetNextCmd(m_channel) != nullptr;
  for (std::size_t i = 0; i < m_executing.size();) {
    const auto command = m_executing[i];
    const bool leaves =
        command->IsExecuteComplete(elapsed) || (isAwaited && command->duration() == kv_ICommand::ENDLESS);
    // If a listener has called Clear meanwhile, erase finds nothing and the command, already
    // disposed, is not completed. After an erase the next one has moved to i.
    if (leaves && std::erase(m_executing, command) > 0) leave(*command);
    else ++i;
  }
}

void kv_SndCmdRunner::interrupt() {
  kv_SndCmdQueueMgr& queue = kv_SndCmdQueueMgr::INST();
  // Searches from the back. With a play, a stop, an interrupting play and a plain play waiting,
  // newest becomes 3: the first is dropped, the stop is carried out, and the third stays at the
  // front for startWaiting.
  int newest = queue.GetCmdLength(m_channel);
  while (newest > 0 && !queue.GetAtCmdWithExecuteSequenceIndex(m_channel, newest)->IsInterruptable()) --newest;
  if (newest == 0) return;
  for (const auto& command : std::exchange(m_executing, {})) leave(*command);
  for (; newest > 1 && queue.GetNextCmd(m_channel); --newest) {
    const auto command = queue.PopNextCmd(m_channel);
    if (command->SurvivesInterrupt()) command->Execute(), leave(*command);
    else command->dispose();
  }
}

void kv_SndCmdRunner::startWaiting() {
  kv_SndCmdQueueMgr& queue = kv_SndCmdQueueMgr::INST();
  // Counted once, so commands that queue others while they run cannot keep this loop going.
  for (int left = queue.GetCmdLength(m_channel); left > 0; --left) {
    const kv_ICommand* next = queue.GetNextCmd(m_channel);
    if (!next || !(m_executing.empty() || next->IsDuplicatable())) return;
    const auto command = queue.PopNextCmd(m_channel);
    // Listed before it runs, so that a Clear from within Execute disposes it too.
    m_executing.push_back(command);
    command->Execute();
  }
}

void kv_SndCmdRunner::leave(kv_ICommand& command) const {
  command.OnComplete(kv_SndCmdQueueMgr::INST().GetNextCmd(m_channel));
  command.dispose();
}
