#pragma once

#include <string>

namespace support {
// A folder of its own, gone at the end.
class TempFolder {
public:
    TempFolder();
    ~TempFolder();
    TempFolder(TempFolder const&) = delete;
    TempFolder& operator=(TempFolder const&) = delete;
    // without a separator at its end
    std::string const& Path() const { return mPath; }
    // "<folder>/<name>"
    std::string operator/(std::string const& name) const { return mPath + "/" + name; }

private:
    std::string mPath;
};

void WriteFile(std::string const& path, std::string const& bytes);
std::string ReadFile(std::string const& path);

// Gives this process folders of its own for preferences, logs and caches. Lives as long as main().
class PrivateHome {
public:
    PrivateHome();

private:
    TempFolder mFolder;
};
}  // namespace support
