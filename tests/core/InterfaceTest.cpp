/*
 * Checks the reference-counted interfaces: conversion between the interfaces of one object, its
 * lifetime, creation by id and the shared singleton. The small types derive virtually from
 * ZKLUnknown, so an object with several interfaces still has one such base. Counters for living
 * and constructed objects show when an object really goes or is made anew.
 */
#include "platform/core/ZKL/Interface.h"

#include <gtest/gtest.h>

#include <map>
#include <thread>
#include <vector>

using namespace ZKL;
using qelcore::utility::Guid;

namespace {
struct IName : virtual ZKLUnknown {
    virtual char const* Name() const { return "clip"; }
};
struct ISize : virtual ZKLUnknown {
    long size = 7;
};
struct IOther : virtual ZKLUnknown {};

int sAlive = 0;
struct Clip : virtual IName, virtual ISize {
    Clip() { ++sAlive; }
    ~Clip() override { --sAlive; }
};

TEST(Interface, ReferencesToOneObjectAreEqualWhateverTheInterface) {
    InterfaceRef<Clip> const clip(new Clip);
    InterfaceRef<IName> const name = clip;
    InterfaceRef<ISize> const size = name.Query<ISize>();
    EXPECT_EQ(size->size, 7);
    EXPECT_TRUE(name == size);
    EXPECT_FALSE(name.Query<IOther>());
    // Asking an empty reference gives an empty one instead of throwing, and empty references are
    // equal across interfaces.
    EXPECT_TRUE(InterfaceRef<IOther>().Query<IName>() == InterfaceRef<ISize>());

    std::map<InterfaceRef<ZKLUnknown>, int> rows{{name, 1}};
    // Both keys lead to the same object, so this overwrites the row of name and adds none.
    rows[size.Query<ZKLUnknown>()] = 2;
    EXPECT_EQ(rows.size(), 1u);
}

TEST(Interface, ObjectGoesWithItsLastReferenceAndEmptyOnesThrow) {
    InterfaceRef<Clip> clip(new Clip);
    InterfaceRef<ISize> size = clip;
    clip = {};
    // The other reference still holds the object, although its type is a different interface.
    EXPECT_EQ(sAlive, 1);
    EXPECT_THROW(clip->Name(), NullInterfaceException);
    EXPECT_THROW(*clip, NullInterfaceException);
    size = {};
    EXPECT_EQ(sAlive, 0);
}

TEST(Interface, ACopyHasACountOfItsOwn) {
    InterfaceRef<Clip> const first(new Clip);
    {
        // If the count were copied along with the members, the copy or the original would be freed
        // at the wrong time. Both construction and assignment are tried, and first must still be
        // usable after the copy has gone.
        InterfaceRef<Clip> const copy(new Clip(*first));
        *copy.get() = *first;
    }
    EXPECT_EQ(first->size, 7);
}

TEST(Interface, ClassesAreMadeByIdAndTestsReplaceThem) {
    Guid const id{"1EE2794E-0000-4000-8000-000000000001"};
    EXPECT_FALSE(CreateClassInstanceRef(id));
    // The id is returned, so a registration can also initialise a constant.
    EXPECT_EQ(RegisterClass(id, [] { return InterfaceRef<ZKLUnknown>(new Clip); }), id);
    EXPECT_TRUE(CreateClassInstanceRef(id).Query<IName>());
    RegisterClass(id, [] { return InterfaceRef<ZKLUnknown>(new IOther); });
    EXPECT_TRUE(CreateClassInstanceRef(id).Query<IOther>());
}

struct Settings : virtual ZKLUnknown {
    Settings() { ++sMade; }
    // Atomic, because the threads below may construct instances at the same time.
    inline static std::atomic<int> sMade{0};
};

TEST(Interface, SingletonIsSharedWhileSomebodyHoldsIt) {
    auto first = SingletonSupport<Settings>::CreateClassRef();
    EXPECT_TRUE(first == SingletonSupport<Settings>::CreateClassRef());
    first = {};
    EXPECT_TRUE(SingletonSupport<Settings>::CreateClassRef());
    // The second object was made after first was emptied, as the singleton itself does not keep
    // its object alive. The reference made just above has gone again too.
    EXPECT_EQ(Settings::sMade, 2);

    // The last reference goes on one thread while another one asks for the instance.
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([] {
            // Each turn takes a reference and drops it at once, so the count keeps falling to zero
            // while other threads ask; none of the 8000 calls may get an empty reference.
            for (int turn = 0; turn < 2000; ++turn) EXPECT_TRUE(SingletonSupport<Settings>::CreateClassRef());
        });
    for (auto& thread : threads) thread.join();
}
}  // namespace
