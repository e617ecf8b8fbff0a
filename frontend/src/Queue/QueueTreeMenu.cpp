#include "frontend/src/Queue/QueueTree.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

namespace RWT::Frontend {
using namespace RWTBatch;

void BatchUI::RevealBatchOutput(IBatchItemRef item, bool) {
    qelui::utility::FileUtils::RevealAndSelectFile(GetOutputFilePath(item, true, false));
}

UTF16String BatchUI::GetOutputFilePath(IBatchItemRef item, bool parentFolderIfMissing, bool destinationFiles) {
    std::vector<UTF16String> const files =
        destinationFiles ? item->GetDestinationFileList() : item->GetOutputFileList();
    File const file(files.empty() ? item->GetOutputPath() : files.front());
    return parentFolderIfMissing && !file.Exists() ? file.Parent().FullPath() : file.FullPath();
}

}  // namespace RWT::Frontend
