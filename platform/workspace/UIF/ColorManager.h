#pragma once

namespace UIF {
struct ColorManager {
    // Gives the theme the colours of the queue.
    static void Initialize();
};
}  // namespace UIF
