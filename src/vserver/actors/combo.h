#pragma once

// Counts the hits of an actor that follow each other closely.
class vs_Combo {
 public:
  explicit vs_Combo(int /*limit*/) {}
};
