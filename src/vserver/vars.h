#pragma once

// The server's switches for developers.
namespace vs_Vars {

inline bool BuilderCommands = false;  // chat lines like "/clear" are obeyed. A forced clear earns real rewards.
inline bool FeverUnlimited = false;   // the limit gauge stays full

}  // namespace vs_Vars
