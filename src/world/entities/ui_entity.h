#pragma once

class kv_FsmEntity;

// An entity that a control shows and updates, in place of a map. Whatever has a model can be one.
using IUIEntity = kv_FsmEntity;
