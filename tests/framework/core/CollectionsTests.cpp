/*
 * Checks that the core containers can be changed while they are being walked. One helper visits a
 * collection, alters it from within the callback and returns what it saw, and a second one runs it
 * twice on the hashed, the plain and the concurrent list variants. Further cases cover a
 * dictionary that keeps its order of adding, passes in which an element throws, and a group index
 * whose entries remove themselves while they are being killed.
 */
#include <gtest/gtest.h>

#include <stdexcept>

#include "framework/core/objects/UpdatableCollections.h"
#include "framework/core/objects/UpdatableGroup.h"
#include "framework/core/values/OrderedStructDict.h"
#include "tests/framework/core/TestApplication.h"

using namespace Ostrels;

namespace {

TEST(OrderedStructDict, WalksInTheOrderOfAddingAndWritesCopiesBack) {
    OrderedStructDict<char, int> dict;
    for (const char key : {'A', 'B', 'C'}) EXPECT_TRUE(dict.Add(key, 0));
    EXPECT_FALSE(dict.Add('A', 9));
    dict.Remove('B');
    dict.Add('B', 0);
    int step = 0;
    // The order is now A, C, B, since B lost its place by being removed. D joins the running walk
    // as its fourth step, and C's 100 is overwritten by 2 because its turn comes after that
    // update.
    dict.Iterate([&](int& value) {
        value = ++step;
        if (step == 1) {
            dict.Update('A', 100);  // lost: the walk writes its own copy back
            dict.Update('C', [](int& other) { other = 100; });
            dict.Add('D', 0);
        }
    });
    EXPECT_EQ(dict.ValuesInOrder(), (std::vector{1, 2, 3, 4}));
    dict.Update('X', [](int&) { FAIL(); });
    dict.Update('X', 1);
    dict.RemoveElements([](int value) { return value % 2 == 1; });
    EXPECT_EQ(dict.ValuesInOrder(), (std::vector{2, 4}));
    EXPECT_EQ(dict.GetValue('X'), 0);
}

template <class Collection>
std::vector<int> Visit(Collection& collection) {
    std::vector<int> visited;
    const auto callback = [&](int element) {
        visited.push_back(element);
        // Neither change may show before the next pass: the first pass still visits 3 and misses
        // 4, the second one sees 1, 2, 4.
        collection.Remove(3);
        collection.Add(4);
    };
    if constexpr (requires { collection.ForEach(callback); }) {
        collection.ForEach(callback);
    } else {
        collection.Update(callback);
    }
    return visited;
}

template <class Collection>
void ExpectSnapshots() {
    Collection collection;
    for (const int element : {1, 3, 2}) EXPECT_TRUE(collection.Add(element));
    EXPECT_FALSE(collection.Add(1));
    EXPECT_EQ(Visit(collection), (std::vector{1, 3, 2}));
    EXPECT_EQ(Visit(collection), (std::vector{1, 2, 4}));
}

TEST(UpdatableCollections, VisitWhatWasThereWhenThePassBegan) {
    ExpectSnapshots<UpdatableHash<int>>();
    ExpectSnapshots<UpdatableList<int>>();
    ExpectSnapshots<ConcurrentUpdatableList<int>>();
}

TEST(UpdatableCollections, AFailingElementStopsOnlyUnguardedPasses) {
    LogRecorder log;
    int calls = 0;
    const auto failing = [&](int element) {
        calls++;
        if (element == 1) throw std::runtime_error("broken element");
    };
    UpdatableHash<int> guarded;
    UpdatableList<int> unguarded;
    UpdatableDictionary<char, int> dictionary;
    for (const int element : {1, 2}) {
        guarded.Add(element);
        unguarded.Add(element);
        dictionary.emplace(static_cast<char>(element), element);
    }
    guarded.ForEach(failing);
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(log.Count("broken element"), 1);
    // The second round shows that a throw leaves both collections usable. Two calls mean that each
    // of them stopped at element 1, while the guarded pass above went on to 2.
    for (int pass = 0; pass < 2; pass++) {
        calls = 0;
        EXPECT_THROW(unguarded.Update(failing), std::runtime_error);
        EXPECT_THROW(dictionary.Update(failing), std::runtime_error);
        EXPECT_EQ(calls, 2);
    }
}

struct WorkList : SharedIdUpdatable {
    void Clear() override {}
};
struct Work {
    int Id;
    // Takes the work by value, so the callback keeps a valid copy even when it removes the entry
    // from the index.
    std::function<void(Work)> OnKill;
    void Kill() { OnKill(*this); }
    bool operator==(const Work& other) const { return Id == other.Id; }
    struct Hash {
        size_t operator()(const Work& work) const { return std::hash<int>()(work.Id); }
    };
};

TEST(UpdatableGroup, KillsAllWorkOfAnOwnerWhileItLeavesTheIndex) {
    UpdatableGroup<WorkList, Work, Work::Hash> group;
    group.Init();
    EXPECT_EQ(group.LateUpdate().UpdateMode, UpdateMode::LateUpdate);
    EXPECT_EQ(group.Update().GetId(), 0);
    // The same expression gives 0 and then 1, so an extra call before these lines would shift both
    // numbers.
    EXPECT_EQ(group.Update().GetId(), 1);

    std::vector<int> killed;
    const auto kill = [&](const Work& work) {
        killed.push_back(work.Id);
        group.RemoveReferenceFromGroup(work);
    };
    group.AddReferenceToGroup("owner", {1, kill});
    group.AddReferenceToGroup("owner", {2, kill});
    group.AddReferenceToGroup("other", {3, kill});
    group.RemoveReferenceFromGroup({9, kill});
    group.KillReferencesFromGroup(std::string("owner"));
    // The group is empty by now, so a second kill must find nothing and leave the list at 1, 2.
    group.KillReferencesFromGroup("owner");
    EXPECT_EQ(killed, (std::vector{1, 2}));
}

}  // namespace
