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

// A disk of 64 KB, unless it is of another kind. Only root can mount one.
class SmallDisk {
public:
    explicit SmallDisk(char const* kind = "tmpfs");
    ~SmallDisk();
    SmallDisk(SmallDisk const&) = delete;
    SmallDisk& operator=(SmallDisk const&) = delete;
    bool IsThere() const { return mMounted; }
    std::string const& Path() const { return mFolder.Path(); }
    std::string operator/(std::string const& name) const { return mFolder / name; }

private:
    TempFolder const mFolder;
    bool const mMounted;
};

// A drive in the system's table that is not mounted; its place is an empty folder. All this only for the thread that
// makes it, and those that it starts from then on. Only root can do this.
class UnmountedDrive {
public:
    UnmountedDrive();
    ~UnmountedDrive();
    UnmountedDrive(UnmountedDrive const&) = delete;
    UnmountedDrive& operator=(UnmountedDrive const&) = delete;
    bool IsKnown() const { return mIsKnown; }
    bool Mount();
    std::string const& Path() const { return mFolder.Path(); }
    std::string operator/(std::string const& name) const { return mFolder / name; }

private:
    TempFolder const mFolder;
    bool mIsKnown = false;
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
