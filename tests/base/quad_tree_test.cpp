/*
 * Checks a spatial index that finds elements by rectangle and holds one element for an id. Its
 * answers are compared with a plain search while elements move about, and walks are tested in a
 * world without a size and with callbacks that change the tree. A callback returns true to go on
 * and false to stop, and ForEach passes that outcome on.
 */
#include "base/maths/quad_tree.h"

#include <gtest/gtest.h>

#include <cmath>
#include <deque>
#include <random>
#include <set>

namespace {

struct Thing {
  std::uint32_t id;
  kv_Rectangle bounds;
  std::uint32_t ID() const { return id; }
  const kv_Rectangle& Bounds() const { return bounds; }
};
using Tree = kv_QuadTree<Thing>;

TEST(QuadTree, KeepsOneElementAnId) {
  Tree tree(8, 256, {0, 0, 4000, 2000});
  Thing a{1, {10, 10, 5, 5}}, b{2, {20, 20, 5, 5}}, c{1, {3000, 10, 5, 5}};
  EXPECT_TRUE(tree.Insert(a) && tree.Insert(b));
  // An id that is taken is refused even though the new bounds are far away, and the first element
  // stays. Removing an unknown id, as with 7 below, does nothing.
  EXPECT_FALSE(tree.Insert(c));
  EXPECT_EQ(tree.Get(1), &a);
  tree.Remove(1);
  tree.Remove(7);
  EXPECT_TRUE(tree.Insert(c));
  EXPECT_EQ(tree.LengthOfElements(), 2u);
  EXPECT_EQ(tree.Get(1), &c);
  EXPECT_EQ(tree.Get(7), nullptr);
}

// Against the plain search through all, with elements of all sizes, outside of the world, on its edges and odd ones.
TEST(QuadTree, FindsWhatASearchThroughAllFinds) {
  std::mt19937 dice(7);
  const auto random = [&](double from, double to) { return std::uniform_real_distribution(from, to)(dice); };
  const auto anywhere = [&] {
    // The exponent is drawn evenly, so sizes from 1 to 8192 are equally likely on every scale and
    // small elements are as common as huge ones.
    const double size = std::exp2(random(0, 13));
    return kv_Rectangle{std::floor(random(-1000, 6000)), std::floor(random(-1000, 4000)), std::floor(random(0, size)),
                        std::floor(random(0, size))};
  };
  Tree tree(8, 256, {100, 50, 5000, 3000});
  // A deque keeps its elements where they are when it grows, which matters because the tree hands
  // back the very objects that were inserted.
  std::deque<Thing> things;
  for (std::uint32_t id = 0; id < 500; ++id) tree.Insert(things.emplace_back(Thing{id, anywhere()}));
  // This one is kept out of the list, so a view that found it would fail the comparison. The walk
  // over the tree's own bounds does reach it, hence the + 1 at the end.
  Thing odd{1000, {NAN, 0, 5, 5}};
  tree.Insert(odd);

  for (int round = 0; round < 200; ++round) {
    for (int moves = 0; moves < 20; ++moves) {
      Thing& moved = things[dice() % things.size()];
      // Taken out before its bounds change and put back afterwards, so the tree files it under the
      // new place.
      tree.Remove(moved.id);
      moved.bounds = anywhere();
      tree.Insert(moved);
    }
    const kv_Rectangle view = anywhere();
    // Multisets, so that an element reported twice shows up as a difference.
    std::multiset<std::uint32_t> found, expected;
    tree.ForEach(view, [&](Thing& thing) { return found.insert(thing.id), true; });
    for (auto& thing : things)
      if (qd_RectangleHelper::IsInRectPart(thing.bounds, view)) expected.insert(thing.id);
    ASSERT_EQ(found, expected);
  }
  std::size_t all = 0;
  EXPECT_TRUE(tree.ForEach(tree.Bounds(), [&](Thing&) { return ++all; }));
  EXPECT_EQ(all, things.size() + 1);
}

TEST(QuadTree, FindsWhatIsInAWorldWithoutASize) {
  Tree tree(8, 256, {});
  Thing thing{1, {5, 5, 10, 10}};
  tree.Insert(thing);
  int found = 0;
  // The thing covers 5 to 15 on both axes, so the view from 0 to 8 overlaps it.
  for (const kv_Rectangle& view : {kv_Rectangle{}, {0, 0, 8, 8}, {NAN, NAN, 1, 1}})
    tree.ForEach(view, [&](Thing&) { return ++found; });
  EXPECT_EQ(found, 2);
}

TEST(QuadTree, MayChangeDuringAWalk) {
  Tree tree(8, 256, {0, 0, 4000, 2000});
  std::deque<Thing> things;
  for (std::uint32_t id = 0; id < 10; ++id) tree.Insert(things.emplace_back(Thing{id, {id * 300.0, 0, 10, 10}}));
  std::set<std::uint32_t> visited;
  tree.ForEach(tree.Bounds(), [&](Thing& thing) {
    EXPECT_TRUE(visited.insert(thing.id).second);
    for (auto& other : things) {  // everybody moves, and the neighbour is gone
      tree.Remove(other.id);
      other.bounds.y += 100;
      // A visit drops the partner of the visited thing for good: after 0 comes 1 is out, after 2
      // comes 3 is out. The visited thing itself goes back in and must not be visited again, so
      // ten things in five pairs give five visits.
      if (other.id != (thing.id ^ 1) && !(visited.contains(other.id ^ 1))) tree.Insert(other);
    }
    // A second walk inside the first must not disturb it, and its true lets the outer one go on.
    return tree.ForEach({0, 0, 1, 1}, [](Thing&) { return true; });
  });
  EXPECT_EQ(visited.size(), 5u);
  int calls = 0;
  EXPECT_FALSE(tree.ForEach(tree.Bounds(), [&](Thing&) { return ++calls, false; }));
  EXPECT_EQ(calls, 1);
}

}  // namespace
