#pragma once

#include <functional>
#include <utility>

#include "platform/core/qelcore/Error.h"

namespace qelcore {
// Does its deed when it goes, so also when the function around it throws.
class Finally {
public:
    explicit Finally(std::function<void()> deed) : mDeed(std::move(deed)) {}
    ~Finally() { debug::RunGuarded("The end of a function", mDeed); }
    Finally(Finally const&) = delete;
    Finally& operator=(Finally const&) = delete;

private:
    std::function<void()> const mDeed;
};
}  // namespace qelcore
