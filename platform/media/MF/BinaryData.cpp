/*
 * Copies the caller's bytes once into a shared constant string; a non-null pointer must come with
 * a size above zero.
 */
#include "platform/media/MF/BinaryData.h"

#include "platform/core/qelcore/Error.h"

namespace MF {

BinaryData::BinaryData(void const* data, std::size_t size) {
    qelcore::config::Require(data == nullptr || size > 0, "(inData == NULL) || (inSize > 0)");
    if (data) mBytes = std::make_shared<std::string const>(static_cast<char const*>(data), size);
}

}  // namespace MF
