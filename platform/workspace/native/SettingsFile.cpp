/*
 * Loads and saves a PropList as a file, turning a failed read into false and a failed write into a
 * ZKL result.
 */
#include "platform/workspace/native/SettingsFile.h"

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"

namespace qelworkspace {

bool ReadSettings(File const& file, PropList& list) {
    if (list.Load(file)) return true;
    // One that exists but does not load counts as damaged; a missing one is no error.
    if (file.Exists()) qelcore::filesupport::PutAside(file);
    return false;
}

ZKL::Result WriteSettings(File const& file, PropList const& list) {
    file.Parent().Create();
    bool const written = qelcore::debug::RunGuarded("Saving settings", [&] { list.Save(file); });
    return written ? ZKL::kResult_OK : ZKL::kResult_Failed;
}

}  // namespace qelworkspace
