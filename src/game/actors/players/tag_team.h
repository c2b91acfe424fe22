#pragma once

// One of the two who share a place in a multiplayer mission: a user and its partner fellow. One has the turn; the other
// is hidden and carried along. A hand-over is RequestTag() on the first, then AcceptTag() on the second.
class kv_ITagTeam {
 public:
  virtual void RequestTag() = 0;
  virtual void ReadyToAcceptTag() = 0;  // takes the turn, and stays hidden
  virtual void AcceptTag() = 0;
  virtual kv_ITagTeam* GetPartner() const = 0;  // null also when that is gone
  virtual void SetPartner(kv_ITagTeam* partner) = 0;
  virtual bool IsMyTurn() const = 0;

 protected:
  ~kv_ITagTeam() = default;
};
