#pragma once

class kv_ICoreActor;
class kv_IEntity;

// How two entities stand to each other, as the alliance table says. The first one's point of view counts: the table
// need not be symmetric. Relations are AllyRelationType; an alliance that the table lacks has None to everybody.
namespace qd_IEntityHelper {

int FindAllyRelationType(const kv_IEntity& host, const kv_IEntity& target);
bool IsEnemy(const kv_IEntity* host, const kv_IEntity* target);  // false when either is null, as below
bool IsFriend(const kv_IEntity* host, const kv_IEntity* target);

// The relation None asks for none. A monster needs a row that allows it, and nobody is their own enemy.
bool CanTargeting(const kv_IEntity& host, const kv_IEntity& target, int relation);

// When a monster is chosen: as Hostile the monster, as Friendly whom it fights. Null unless that is the host's enemy.
kv_ICoreActor* GetLockonTargetByRelation(const kv_ICoreActor& host, kv_ICoreActor& target, int relation);

// Tests in one form, for searches that take a test and its value. Only Is_InRadius accepts null.
using Filter = bool (*)(const kv_IEntity* host, const kv_IEntity* checker, double value);

bool Is_InRadius(const kv_IEntity* host, const kv_IEntity* checker, double radius);  // nobody is within 0
bool Is_InRadius_Actor(const kv_IEntity* host, const kv_IEntity* checker, double radius);
bool Is_InRadius_Alive_Actor(const kv_IEntity* host, const kv_IEntity* checker, double radius);
bool Is_Alive(const kv_IEntity* host, const kv_IEntity* checker, double = 0);
bool Is_NotHost(const kv_IEntity* host, const kv_IEntity* checker, double = 0);
bool Is_Actor(const kv_IEntity* host, const kv_IEntity* checker, double = 0);  // of the virtual server
bool Is_EntityType(const kv_IEntity* host, const kv_IEntity* checker, double entityType);
bool Is_AllyRelationType(const kv_IEntity* host, const kv_IEntity* checker, double relation);

}  // namespace qd_IEntityHelper
