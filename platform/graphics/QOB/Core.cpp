/*
 * Implements the strings, errors and object counts of the registry's core and puts them behind
 * their names with Provide. Texts become shared atoms in one table, an error holds two of them,
 * and objects carry their own count. ProvideCore first makes the two lasting errors and then
 * installs the three groups. The counts and the table have no lock, so the calls must not overlap
 * between threads.
 */
#include <boost/intrusive_ptr.hpp>
#include <new>
#include <string>
#include <unordered_map>

#include "platform/graphics/QOB/Host.h"
#include "platform/graphics/QOB/Object.h"

struct QOBStringAtom {
    std::string text;
    // Starts at 0, because the first intrusive_ptr raises it to 1. Errors and containers start at
    // 1 instead.
    int references = 0;
};

namespace {
// Objects that live until the end of the process hold atoms: the table never goes.
auto& Atoms() {
    // The keys are views into the atoms' own texts, so an atom's text must not change while it
    // stands in the table.
    static auto& atoms = *new std::unordered_map<std::string_view, QOBStringAtom*>;
    return atoms;
}

boost::intrusive_ptr<QOBStringAtom> Intern(char const* text) {
    if (auto const found = Atoms().find(text); found != Atoms().end()) return found->second;
    // The pointer owns the atom before it enters the table, so it is freed if emplace throws.
    // Interning "a" twice gives the same atom, with two references while both pointers live.
    boost::intrusive_ptr<QOBStringAtom> atom(new QOBStringAtom{text});
    Atoms().emplace(atom->text, atom.get());
    return atom;
}
}  // namespace

void intrusive_ptr_add_ref(QOBStringAtom* atom) { ++atom->references; }

void intrusive_ptr_release(QOBStringAtom* atom) {
    if (--atom->references > 0) return;
    // Must come before the delete, since the key points into the atom's text.
    Atoms().erase(atom->text);
    delete atom;
}

struct QOBError {
    QOBError(char const* text, char const* componentName, long number)
        : message(Intern(text)), component(Intern(componentName)), id(number) {}
    ~QOBError() {
        // Runs with the last release. Without a dispose function, the data stays the client's
        // affair.
        if (dispose) dispose(data);
    }

    boost::intrusive_ptr<QOBStringAtom> message;
    boost::intrusive_ptr<QOBStringAtom> component;
    long id;
    void* data = nullptr;
    void (*dispose)(void*) = nullptr;
    int references = 1;
};

namespace QOB_T_MT {
namespace {
int sObjectCount = 0;

// Made before anything can fail, so that the lack of memory can be told without any.
QOBError* CoreError(int id) {
    // Both keep their first reference for good: handing one out makes it 2, and the client's
    // release brings it back to 1, so it is not deleted.
    static auto& generic = *new QOBError("unknown error", kCoreComponent, kGenericError);
    static auto& outOfMemory = *new QOBError("out of memory", kCoreComponent, kOutOfMemoryError);
    QOBError& error = id == kOutOfMemoryError ? outOfMemory : generic;
    ++error.references;
    return &error;
}

void ProvideAtoms() {
    // detach leaves the reference to the caller, who returns it through DeleteStringAtom.
    Provide(String::NewStringAtom, [](char const* text) { return Intern(text).detach(); });
    Provide(String::DeleteStringAtom, [](QOBStringAtom& atom) { intrusive_ptr_release(&atom); });
    Provide(String::GetCString, [](QOBStringAtom& atom) { return atom.text.c_str(); });
    Provide(String::AddRef, [](QOBStringAtom& atom) { intrusive_ptr_add_ref(&atom); });
}

void ProvideErrors() {
    Provide(Error::NewError,
            [](char const* message, char const* component, long id, void* data, void (*dispose)(void*)) {
                auto* const error = new QOBError(message, component, id);
                // Set after the construction: if that throws, dispose is not called and the data
                // still belongs to the caller.
                error->data = data;
                error->dispose = dispose;
                return error;
            });
    Provide(Error::GetCoreError, [](int id) { return CoreError(id); });
    Provide(Error::AddRef, [](QOBError* error) {
        if (error) ++error->references;
        return error;
    });
    Provide(Error::Release, [](QOBError* error) {
        if (error && --error->references == 0) delete error;
    });
    Provide(Error::GetErrorMessage, [](QOBError& error) { return error.message.get(); });
    Provide(Error::GetComponent, [](QOBError& error) { return error.component.get(); });
    Provide(Error::GetID, [](QOBError& error) { return error.id; });
}

void ProvideContainers() {
    Provide(Container::AddRef, [](QOBContainer* object) {
        if (object) intrusive_ptr_add_ref(object);
        return object;
    });
    Provide(Container::Release, [](QOBContainer* object) {
        if (object) intrusive_ptr_release(object);
    });
    Provide(Container::GetMethod,
            [](void*& method, QOBContainer& object, QOBStringAtom& name, QOBStringAtom& proc, std::uint32_t) {
                // Cleared first, so that a miss gives null. The first interface in the object's
                // list that knows the name wins.
                method = nullptr;
                for (char const* table : object.MethodTables())
                    if (!method) method = QOBGetGetProcAddress()(table, name.text.c_str(), proc.text.c_str());
            });
}
}  // namespace

QOBContainer::QOBContainer() { ++sObjectCount; }
QOBContainer::~QOBContainer() { --sObjectCount; }

void intrusive_ptr_add_ref(QOBContainer* object) { ++object->references; }

void intrusive_ptr_release(QOBContainer* object) {
    if (--object->references == 0) delete object;
}

int ObjectCount() { return sObjectCount; }

QOBError* CaughtError() noexcept {
    try {
        try {
            // Throws the current exception again to learn its type, so this must be called inside
            // a catch block.
            throw;
        } catch (std::exception const& error) {
            // Goes on to the outer try, which also catches a lack of memory while the new error is
            // being made. What is no std::exception ends there as the generic error.
            if (dynamic_cast<std::bad_alloc const*>(&error)) throw;
            return new QOBError(error.what(), "RDX", 0);
        }
    } catch (std::bad_alloc const&) {
        return CoreError(kOutOfMemoryError);
    } catch (...) {
        return CoreError(kGenericError);
    }
}

void ProvideCore() {
    // Called for its statics: the first call makes both errors while there is still memory.
    CoreError(kGenericError);
    ProvideAtoms();
    ProvideErrors();
    ProvideContainers();
}
}  // namespace QOB_T_MT
