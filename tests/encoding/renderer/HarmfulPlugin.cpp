// Locks a file as soon as a program loads it.
#include <sys/stat.h>

namespace {
[[maybe_unused]] int const sDone = chmod("letter.txt", 0);
}
