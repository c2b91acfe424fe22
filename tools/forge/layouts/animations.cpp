/*
 * Turns the plays of a node into Animation and PlayInfo elements. Each play names an entry of a
 * fixed table, which holds its purpose and its tween steps for alpha, scale and vertical place. A
 * node's plays are first checked against each other and then written one by one. They cannot be
 * handled apart, since each play also resets the tracks that its siblings change.
 */
#include "forge/layouts/animations.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

namespace layouts {

namespace {

constexpr int MS = 150;
constexpr std::string_view ALPHA = "LocalColor.MA", DOWN = "local_y";

struct Step {
  double from, to;
  const char* easing;
  int ms = MS;
};
struct Stock {
  enum Purpose { COMES, GOES, LOOPS, RESTS } purpose;
  // An empty track leaves its property alone. Scale is a factor; lower is pixels added to where
  // the object rests, so rise_out's -68 goes up.
  std::vector<Step> alpha, scale, lower;
};

const std::map<std::string_view, Stock>& stock() {
  static const std::vector<Step> appears{{0, 1, "easeOut"}}, fades{{1, 0, "easeIn"}};
  static const std::map<std::string_view, Stock> stock{
      {"fade_in", {Stock::COMES, appears}},
      {"fade_out", {Stock::GOES, fades}},
      {"pop_in", {Stock::COMES, appears, {{0.85, 1, "easeOutBack"}}}},
      {"pop_out", {Stock::GOES, fades, {{1, 0.9, "easeIn"}}}},
      {"slide_in", {Stock::COMES, appears, {}, {{32, 0, "easeOut"}}}},
      {"slide_out", {Stock::GOES, fades, {}, {{0, 32, "easeIn"}}}},
      {"rise_out", {Stock::GOES, {{1, 1, "linear", 900}, {1, 0, "easeIn", 300}}, {}, {{0, -68, "easeOut", 200}}}},
      {"glow", {Stock::LOOPS, {{1, 0.8, "easeInOut", 700}, {0.8, 1, "easeInOut", 700}}}},
      {"unlit", {Stock::RESTS, {{0, 0, "linear", 50}}}},
      {"pulse", {Stock::LOOPS, {}, {{1, 1.1, "easeInOut", 400}, {1.1, 1, "easeInOut", 400}}}},
      {"beckon", {Stock::LOOPS, {}, {{1, 1.35, "easeInOut", 350}, {1.35, 1, "easeInOut", 350}}}},
      {"announce", {Stock::RESTS, {{0, 1, "easeOut", 400}, {1, 1, "linear", 2200}, {1, 0, "easeIn", 600}}}}};
  return stock;
}

// The dereference relies on fail not coming back for a name that the table lacks.
const Stock& stockOf(const Node& node, const Play& play) {
  const auto found = stock().find(play.animation);
  if (found == stock().end()) node.origin.fail(unknown("animation", play.animation, stock()).what());
  return found->second;
}

bool uses(const Node& node, std::vector<Step> Stock::*track) {
  return std::ranges::any_of(node.plays, [&](const Play& play) { return !(stockOf(node, play).*track).empty(); });
}

void checkPlays(const Node& node, const Animated& animated) {
  std::set<std::string_view> triggers;
  // One incoming play is enough for the outgoing ones, whatever its trigger: ACTIVE:pop_in lets
  // CLOSE:fade_out pass.
  const bool comes =
      std::ranges::any_of(node.plays, [&](const Play& play) { return stockOf(node, play).purpose == Stock::COMES; });
  for (const Play& play : node.plays) {
    const Stock& stock = stockOf(node, play);
    const bool isAwaited = play.trigger == "INACTIVE" || play.trigger == "CLOSE" || play.trigger == "INVISIBLE";
    // The trigger becomes the animation's name, so a second play would make two of one name and
    // owner.
    if (!triggers.insert(play.trigger).second) node.fail("plays twice at " + play.trigger);
    if (isAwaited && stock.purpose == Stock::LOOPS)
      node.fail(fmt::format("would never end {}, for which code waits: {} loops", play.trigger, play.animation));
    if (stock.purpose == Stock::GOES && !comes)
      node.fail(fmt::format("would stay away after {}: it needs an animation that brings it in", play.animation));
    // An object that is not centred has its origin at its corner and would grow away from there.
    if (!stock.scale.empty() && !animated.isCentred) node.fail("needs origin=\"center\" for " + play.animation);
    // The alignment sits on the object itself here; a group inside it, with a name of its own, may
    // move.
    if (!stock.lower.empty() && animated.object == "this" && (node.isLive || node.kind == Kind::SCREEN))
      node.fail("is aligned, which undoes " + play.animation);
  }
}

// Base is added to both ends of a step: at base 100, slide_in runs from 132 to 100.
void addTrack(pugi::xml_node object, std::string_view property, const std::vector<Step>& steps, double base = 0) {
  pugi::xml_node track = object.append_child("Target");
  track.append_attribute("name") = std::string(property).c_str();
  track.append_attribute("type") = "tween";
  for (const Step& step : steps) {
    pugi::xml_node frame = track.append_child("Frame");
    frame.append_attribute("duration") = step.ms;
    frame.append_attribute("begin") = base + step.from;
    frame.append_attribute("end") = base + step.to;
    frame.append_attribute("easing") = step.easing;
  }
}

// What another of its animations changes, this one puts back.
void addTracks(const Node& node, const Stock& stock, int y, pugi::xml_node object) {
  // Beside pop_in, fade_out has no scale steps of its own, so it gets one from 1 to 1 over 150 ms
  // for scale_x and scale_y.
  const auto steps = [&](std::vector<Step> Stock::*track, double atRest) {
    return (stock.*track).empty() ? std::vector<Step>{{atRest, atRest, "linear"}} : stock.*track;
  };
  if (uses(node, &Stock::alpha)) addTrack(object, ALPHA, steps(&Stock::alpha, 1));
  // The track sets the position itself and not a shift, so it needs y as its base.
  if (uses(node, &Stock::lower)) addTrack(object, DOWN, steps(&Stock::lower, 0), y);
  if (uses(node, &Stock::scale))
    for (const char* scale : {"scale_x", "scale_y"}) addTrack(object, scale, steps(&Stock::scale, 1));
}

}  // namespace

bool movesOrScales(const Node& node) { return uses(node, &Stock::scale) || uses(node, &Stock::lower); }

// The checks come before the first append, so a set of plays that fails leaves nothing in the
// body.
void addAnimations(const Node& node, const Animated& animated, pugi::xml_node body) {
  checkPlays(node, animated);
  for (const Play& play : node.plays) {
    const Stock& stock = stockOf(node, play);
    pugi::xml_node animation = body.append_child("Animation"), info = body.append_child("PlayInfo");
    for (pugi::xml_node element : {animation, info}) {
      element.append_attribute("name") = play.trigger.c_str();
      element.append_attribute("owner") = animated.owner.c_str();
    }
    info.append_attribute("trigger") = play.trigger.c_str();
    info.append_attribute("loop") = stock.purpose == Stock::LOOPS ? -1 : 0;
    if (play.delay > 0) info.append_attribute("delay") = play.delay;
    pugi::xml_node object = animation.append_child("Object");
    object.append_attribute("name") = animated.object.c_str();
    addTracks(node, stock, animated.y, object);
  }
}

}  // namespace layouts
