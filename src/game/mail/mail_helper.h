#pragma once

// The letters that wait on the server. So far nobody asks for them.
namespace MailHelper {
inline void MailInfoReq_OneMinuteCycle(double /*elapsed*/) {}  // every frame of a place
}  // namespace MailHelper
