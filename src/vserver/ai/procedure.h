#pragma once

class vs_ActorEntity;
class vs_CoreAI;
struct kv_EventFuncExInfoType;
struct kv_EventProcExType;

// What a trigger does: a row of the event functions, at once or after a delay on the real clock. A delayed action needs
// only its row, so the trigger may be gone by then; it is dropped with its actor or its brain, and what is about
// the sector also when the party has left that.
class vs_Procedure {
 public:
  explicit vs_Procedure(const kv_EventProcExType& record);

  int DoProcedure(vs_ActorEntity& owner, vs_CoreAI& brain) const;  // a vs_AIReturnCode

 private:
  const kv_EventFuncExInfoType* m_function;  // null for an id without a row
  int m_delayMs;
};
