#pragma once

class kv_IEntity;
class vs_ActorEntity;
struct kv_EventCheckerExType;

// The conditions of the AI's triggers. A word that nobody knows never holds.
namespace qdvs_CheckerHelper {

using Relation = bool (*)(const kv_IEntity* host, const kv_IEntity* other);

// On whom the record names: the owner, its lock-on target, or any that its own brain sees.
bool passes(const vs_ActorEntity& owner, const kv_EventCheckerExType& checker);

bool Check_FromEventType(const vs_ActorEntity* actor, const kv_EventCheckerExType& checker);  // false for null
bool Check_DetectCompareFunc(const vs_ActorEntity& owner, Relation isRelated);  // it sees somebody else who is

}  // namespace qdvs_CheckerHelper
