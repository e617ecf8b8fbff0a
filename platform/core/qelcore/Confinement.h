#pragma once

namespace qelcore::utility {
// For a thread that does nothing but start another program and wait for it. From now on neither the thread nor what it
// starts can write to a file that is not open yet, or open a socket, not even one to a program on this machine. Reading
// goes on. Systems that cannot forbid this run the program all the same.
void ConfineThread();
}  // namespace qelcore::utility
