#pragma once

namespace UIF {
// Theme::AddColor for the queue: 5000012 progress track, 5000018 disabled text
struct ColorManager {
    static void Initialize();
};

}  // namespace UIF
