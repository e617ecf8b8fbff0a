#pragma once

#include <functional>

#include "platform/encoding/RWTBatch/EncodeProcess.h"
#include "platform/encoding/RWTBatch/HeldFiles.h"
#include "platform/encoding/RWTBatch/Types.h"

namespace RWTBatch {
// What became of an output.
struct Outcome {
    BatchItemStatusType status = kStatus_Failed;
    UTF16String text;      // of a failure or a warning
    std::string messages;  // all that ffmpeg said was wrong, for the log
    std::vector<UTF16String> files;
    std::vector<UTF16String> copies;  // of the source; empty where they are the result
    UTF16String sidecar;              // the file that describes them; empty: none
    UTF16String fullFolder;           // its disk took no more
    std::uint64_t room = 0;           // what the film would have needed there, as far as that is known
    bool arrives = false;             // thrown away: the watch folder tells when the source is whole
};

// An encode that has ended, for whoever judges it.
struct EndedEncode {
    // What was read.
    UTF16String sourceName;
    BE::ISequenceRef sequence;
    HeldFiles const& files;
    // What was asked for.
    EncoderHost::EncodeCommand const& command;
    UTF16String path;
    // What came out.
    EncodeProcess::Result const& result;
    std::vector<File> films;  // as they lie in the work folder
};

// Where the source could not be read to its end, and why. Empty: it could, or it is one file that is merely cut off,
// which Judge finds by the length of the film. Among several cuts, one that breaks off is filled up, so that what
// follows it keeps its place; to find it, they are read again, while `mayGoOn` says so.
UTF16String FindBreak(EndedEncode const& encode, std::function<bool()> const& mayGoOn);

// Whether the film is whole, and else what it lacks. `breakInSource`: what FindBreak says.
Outcome Judge(EndedEncode const& encode, UTF16String const& breakInSource);

// The error with which a disk takes no more: it is full, or this user may have no more of it. 0: the text names none.
int FindFullDisk(std::string const& text);
bool IsDiskBroken(std::string const& text);
}  // namespace RWTBatch
