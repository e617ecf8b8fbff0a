#pragma once

#include <string_view>
#include <vector>

#include "platform/core/ShortNames.h"

void intrusive_ptr_add_ref(QOBStringAtom*);
void intrusive_ptr_release(QOBStringAtom*);

namespace QOB_T_MT {
// Base of every object that a client holds by its handle. Starts with one reference, the maker's.
struct QOBContainer {
    explicit QOBContainer(std::initializer_list<char const*> methodTables = {});
    virtual ~QOBContainer();
    int references = 1;
    // the interfaces whose methods the object answers for
    std::vector<char const*> methodTables;
};
void intrusive_ptr_add_ref(QOBContainer*);
void intrusive_ptr_release(QOBContainer*);
// objects alive, for tests
int ObjectCount();

// Puts a function behind a name, in place of the one there:
// Provide(Graphic::SetAlpha, [](RDXGraphic& graphic, float alpha) { graphic.alpha = alpha; })
// Its types must fit those of the name. Without a result of its own it fails by throwing, and the caller gets
// the error.
// Where it takes a reference, a null pointer is such an error.
template <class Result, class... Args, class Function> void Provide(Proc<Result(Args...)> proc, Function function);
// of all interfaces that begin so ("RDX"); raises the count
void Withdraw(std::string_view names);
}  // namespace QOB_T_MT
