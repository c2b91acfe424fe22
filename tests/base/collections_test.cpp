/*
 * Exercises the sorting, copying and disposing helpers for lists and maps, and two queues, on
 * plain numbers and on reference-counted entries. An entry adds its name to a shared static log
 * when it is disposed of, so a test can read from that log both whether and in which order a
 * helper disposed. The fixture clears the log and makes three fresh entries before a test body
 * runs.
 */
#include "base/lists/collections.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "base/lists/queues.h"
#include "objects/ref.h"

namespace {

struct Entry : kv_IBase {
  explicit Entry(std::string name = "") : name(std::move(name)) {}
  void dispose() override {
    // The tag is read before the base class's dispose() runs, so an entry already marked DELETE is
    // not logged a second time.
    if (VitalTag() != kv_VitalType::DELETE) log += name;
    kv_IBase::dispose();
  }
  kv_Ref<Entry> clone() const { return kv_Make<Entry>(name + "'"); }
  std::string name;
  static inline std::string log;
};
using Entries = std::vector<kv_Ref<Entry>>;

struct Collections : testing::Test {
  Collections() { Entry::log.clear(); }
  kv_Ref<Entry> a = kv_Make<Entry>("a"), b = kv_Make<Entry>("b"), c = kv_Make<Entry>("c");
};

TEST_F(Collections, AllSortsPutThePositiveFirst) {
  // A positive result puts the first argument first: for 1 and 5 this gives 4, so 1 comes before
  // 5. Widening to 64 bits keeps the subtraction from overflowing.
  const auto ascending = [](int x, int y) { return std::int64_t(y) - x; };
  const auto descending = [](int x, int y) { return std::int64_t(x) - y; };
  const auto check = [&](auto sort) {
    for (std::size_t size : {0, 1, 2, 3, 10, 16, 1000}) {
      std::vector<int> numbers;
      // The remainder takes at most 101 values and the sign alternates, so the list of 1000 holds
      // duplicates and negative numbers.
      for (std::size_t i = 0; i < size; ++i) numbers.push_back(int(i * 7919 % 101) * (i % 2 ? 1 : -1));
      auto up = numbers, down = numbers;
      sort(up, ascending);
      sort(down, descending);
      EXPECT_TRUE(std::ranges::is_sorted(up)) << size;
      EXPECT_TRUE(std::ranges::is_sorted(down, std::greater())) << size;
    }
  };
  check([](auto& list, auto compare) { qd_ArrayHelper::Sort(list, compare); });
  check([](auto& list, auto compare) { qd_ArrayHelper::ShellSort(list, compare); });
  check([](auto& list, auto compare) { qd_ArrayHelper::QuickSort(list, compare); });

  std::vector<int> equal(2000, 7);
  std::ptrdiff_t deepest = 0;
  // The capture is evaluated in the test's own frame and the comparison takes the address of its
  // current frame. As the stack grows downwards, the difference is the depth reached. Equal
  // elements are the case in which a careless partition recurses once per element.
  qd_ArrayHelper::QuickSort(equal, [&, top = static_cast<char*>(__builtin_frame_address(0))](int, int) {
    deepest = std::max(deepest, top - static_cast<char*>(__builtin_frame_address(0)));
    return 0;
  });
  EXPECT_LT(deepest, 20000);  // the stack doesn't grow with the list
  // A comparison with NaN yields NaN, which is neither positive nor negative. No order can be
  // expected then, so the test asks merely that the sort ends and loses nothing.
  std::vector<double> odd{3, NAN, 1, NAN, 2};
  qd_ArrayHelper::Sort(odd, [](double x, double y) { return y - x; });
  EXPECT_EQ(odd.size(), 5u);
}

// Layers of one priority are drawn in this order.
TEST_F(Collections, ShellSortPlacesEqualEntriesByItsGaps) {
  std::vector<std::pair<int, char>> list{{2, 'a'}, {1, 'b'}, {2, 'c'}, {1, 'd'}, {1, 'e'}, {2, 'f'}};
  qd_ArrayHelper::ShellSort(list, [](auto& x, auto& y) { return y.first - x.first; });
  std::string order;
  for (auto& [key, name] : list) order += name;
  // With gap 3, "a" and "d" change places, giving d b c a e f; gap 1 then moves "e" before "c" and
  // "a". A stable sort would give "bdeacf" instead, so replacing the algorithm would change the
  // order of equal keys.
  EXPECT_EQ(order, "dbecaf");
}

TEST_F(Collections, DestroyingDisposesFromTheEnd) {
  Entries list{a, nullptr, b};
  // With false the list is emptied but its entries are not disposed of, so they can be used again
  // below.
  qd_ArrayHelper::Destory(list, false);
  EXPECT_TRUE(list.empty() && Entry::log.empty());

  kv_Ref<Entry> fixed[] = {a, b};
  qd_ArrayHelper::Destory(fixed);
  // A built-in array cannot shrink, so its elements are set to null instead.
  EXPECT_TRUE(!fixed[0] && !fixed[1]);
  std::vector<Entries> nested{{c}};
  qd_ArrayHelper::Destory(nested);
  EXPECT_EQ(Entry::log, "bac");

  std::map<int, kv_Ref<Entry>> map{{1, kv_Make<Entry>("x")}, {2, kv_Make<Entry>("y")}};
  qd_DictionaryHelper::Destroy(map);
  // The map is walked from its highest key down, hence "y" before "x".
  EXPECT_EQ(Entry::log, "bacyx");
  EXPECT_TRUE(map.empty());
}

TEST_F(Collections, RangesMayOverlapAndGrow) {
  std::vector<int> list{1, 2, 3};
  // Source and target are the same list and overlap. Copying forwards element by element would
  // spread the first 1 and give {1, 1, 1, 1}.
  qd_ArrayHelper::RangeCopy(list, 0, list, 1, 3);
  EXPECT_EQ(list, (std::vector{1, 1, 2, 3}));
  // The end is exclusive: indices 3, 4 and 5 are filled, two of them beyond the old size.
  qd_ArrayHelper::FillRange(list, 3, 6, 9);
  EXPECT_EQ(list, (std::vector{1, 1, 2, 9, 9, 9}));
  EXPECT_EQ(qd_ArrayHelper::SpliceObject(list, 2), 2);
  // After the first removal five elements are left, so index 5 is past the end and yields the
  // default value.
  EXPECT_EQ(qd_ArrayHelper::SpliceObject(list, 5), 0);
  EXPECT_EQ(qd_ArrayHelper::Find(list, 9), 2);
  std::vector<std::vector<int>> grid;
  qd_ArrayHelper::SetMultiDimension(grid, 2, 3);
  EXPECT_EQ(grid, (std::vector<std::vector<int>>{{0, 0, 0}, {0, 0, 0}}));
  Entries clones;
  qd_VectorHelper::CloneTo(Entries{a, b}, clones);
  EXPECT_EQ(clones[1]->name, "b'");
}

TEST_F(Collections, KeyThatHoldsNullIsMissing) {
  std::map<std::string, kv_Ref<Entry>> map{{"null", nullptr}, {"a", a}};
  EXPECT_FALSE(qd_DictionaryHelper::Exist(map, "null"));
  // With false, existing values are kept; but a key holding null counts as free, so "null"
  // receives b while "a" keeps a.
  qd_DictionaryHelper::CopyTo({{"null", b}, {"a", b}}, map, false);
  EXPECT_TRUE(map["null"] == b && map["a"] == a);
  EXPECT_TRUE(qd_DictionaryHelper::Exist(std::map<int, int>{{1, 0}}, 1));
  int visited = 0;
  // The callback empties the map on its first call, yet both entries are visited, so the walk must
  // not depend on the live map.
  qd_DictionaryHelper::ForEach(map, [&](auto&) { map.clear(), ++visited; });
  EXPECT_EQ(visited, 2);
}

TEST_F(Collections, RingKeepsItsOrderAroundTheEndAndWhenItGrows) {
  kv_CircularQueue<int> fixed(2);
  EXPECT_TRUE(fixed.Enqueue(1) && fixed.Enqueue(2) && !fixed.Enqueue(3));
  EXPECT_EQ(fixed.Dequeue(), 1);
  EXPECT_TRUE(fixed.Enqueue(3));
  EXPECT_EQ(fixed.First() * 10 + fixed.Last(), 23);
  EXPECT_EQ(fixed.Peek(2), 0);
  EXPECT_EQ(fixed.Dequeue() * 10 + fixed.Dequeue(), 23);
  EXPECT_EQ(fixed.Dequeue(), 0);

  for (int capacity : {0, 16}) {
    kv_CircularQueue<int> growing(capacity, false);
    // Putting five in and taking them out moves the start of the ring away from its first slot, so
    // the sixty that follow have to be carried over in order when the storage grows.
    for (int i = 1; i <= 5; ++i) growing.Enqueue(i);
    for (int i = 1; i <= 5; ++i) growing.Dequeue();
    for (int i = 1; i <= 60; ++i) growing.Enqueue(i);
    int next = 1;
    growing.ForEach([&](int i) { return i == next++; });
    EXPECT_EQ(next, 61);
    EXPECT_EQ(growing.Count(), 60);
    EXPECT_EQ(growing.Find([](int i) { return i > 41; }), 42);
  }

  kv_CircularQueue<kv_Ref<Entry>> ring(3);
  // One entry in and out shifts the start, so that three entries then fill the ring across its
  // end. Clearing must still go from oldest to newest.
  ring.Enqueue(c), ring.Dequeue();
  for (auto& entry : {a, b, c}) ring.Enqueue(entry);
  ring.Clear(true);
  EXPECT_EQ(Entry::log, "abc");
  EXPECT_TRUE(ring.IsEmpty());
}

TEST_F(Collections, DynamicQueueShowsItsOldestAtTheEnd) {
  kv_DynamicQueue<int> queue;
  for (int i : {1, 2, 3}) queue.Enqueue(i);
  EXPECT_EQ(queue.Top(), 1);
  EXPECT_EQ(queue.GetAt(0), 3);
  EXPECT_EQ(queue.GetAt(queue.GetSize() - 2), 2);
  // Find() returns an index. The newest element is at 0, so the oldest of three is at 2.
  EXPECT_EQ(queue.Find(1), 2);
  EXPECT_EQ(queue.GetAt(9), 0);
  EXPECT_EQ(queue.Dequeue(), 1);
  EXPECT_EQ(queue.GetSize(), 2u);
}

}  // namespace
