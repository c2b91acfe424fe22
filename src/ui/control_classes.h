#pragma once

#include <map>

#include "ui/core/control_factory.h"

// The classes of this room, by their types. The factory begins with them.
std::map<int, kv_ControlClass> kv_StandardControlClasses();
