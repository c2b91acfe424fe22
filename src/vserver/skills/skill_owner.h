#pragma once

// Whose skill an actor uses.
struct vs_ESkillOwnerType {
  enum : int { Self, Partner, Dragon, MAX };
};
