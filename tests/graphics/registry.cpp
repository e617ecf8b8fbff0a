#include <gtest/gtest.h>

#include <cstring>
#include <new>
#include <stdexcept>

#include "platform/graphics/QOB/Host.h"
#include "platform/graphics/QOB/Object.h"
#include "platform/graphics/RDX/Engine.h"
#include "platform/graphics/RDX/Procs.h"

using namespace QOB_T_MT;

namespace {
template <class Result, class... Args> auto Find(Proc<Result(Args...)> proc) {
    auto const& name = kProcNames[proc.row];
    void* const function = QOBGetGetProcAddress()(name.interfaceName, name.method, name.proc);
    return reinterpret_cast<Result (*)(Args...)>(function);
}

template <class Function> Function* FindOwn(char const* name) {
    return reinterpret_cast<Function*>(QOBGetGetProcAddress()("QOB", name, name));
}

// Releases the error.
std::string PrintAndRelease(QOBError* error) {
    std::string const component = Find(String::GetCString)(Find(Error::GetComponent)(error));
    std::string const text = component + " " + std::to_string(Find(Error::GetID)(error));
    Find(Error::Release)(error);
    return text;
}
}  // namespace

TEST(Registry, CountsOnOverItsStartsAndItsUnregistrations) {
    QOBLookup const lookup = QOBInitialize3(nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 7);
    ASSERT_TRUE(lookup);
    EXPECT_FALSE(QOBInitialize3(nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 8));
    auto const* const count = FindOwn<std::uint64_t*()>("QOBGetUnregisterCountAddr")();
    EXPECT_EQ(*count, 7u);

    auto* const add = FindOwn<int(char const*, char const*, char const*, void*)>("QOBRegisterProcAddress");
    int function = 0;
    EXPECT_TRUE(add("Own", "Method", "Proc", &function));
    EXPECT_FALSE(add("Own", "Method", "Proc", &function));
    EXPECT_FALSE(add("Own", "Other", "Proc", nullptr));
    EXPECT_EQ(lookup("Own", "Method", "Proc"), &function);
    FindOwn<void(char const*)>("QOBUnregisterInterface")("Own");
    EXPECT_FALSE(lookup("Own", "Method", "Proc"));
    EXPECT_TRUE(Find(String::AddRef));
    EXPECT_EQ(QOBTerminate(), 8u);
    EXPECT_FALSE(QOBGetGetProcAddress());
    EXPECT_EQ(*count, 8u);  // clients still look at it
}

TEST(Registry, EqualTextsAreOneAtom) {
    QOBInitialize3(nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 1);
    std::string const text = "text";
    QOBStringAtom* const one = Find(String::NewStringAtom)("text");
    QOBStringAtom* const other = Find(String::NewStringAtom)(text.c_str());
    EXPECT_EQ(one, other);
    Find(String::DeleteStringAtom)(one);
    EXPECT_STREQ(Find(String::GetCString)(other), "text");
}

TEST(Registry, FailuresBecomeErrors) {
    QOBLookup const lookup = QOBInitialize3(nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 1);
    ASSERT_TRUE(RDXInitialize(lookup, 0, 0, 0));
    EXPECT_FALSE(RDXInitialize(lookup, 0, 0, 0));

    // A leaf where a group is needed, and nothing where an object is.
    RDXGraphic* leaf = nullptr;
    ASSERT_FALSE(Find(Graphic::NewRDXGraphicLeaf)(&leaf, nullptr, nullptr, nullptr, nullptr));
    EXPECT_EQ(PrintAndRelease(Find(Group::SetGroupMatrix)(leaf, nullptr)), "RDX 0");
    EXPECT_EQ(PrintAndRelease(Find(Graphic::SetAlpha)(nullptr, 1)), "RDX 0");

    Provide(Graphic::SetAlpha, [](RDXGraphic&, float) { throw std::bad_alloc(); });
    EXPECT_EQ(PrintAndRelease(Find(Graphic::SetAlpha)(leaf, 1)), "SVK 1");

    // What is not built is loud, and after the engine's end it is not there.
    Proc<QOBError*(RDXGraphic*)> const flush("RDXGraphicInterface", "FlushCache");
    EXPECT_THROW(Find(flush)(leaf), std::logic_error);
    RDXTerminate();
    EXPECT_FALSE(Find(flush));
    Find(Container::Release)(reinterpret_cast<QOBContainer*>(leaf));
    EXPECT_EQ(ObjectCount(), 0);
}
