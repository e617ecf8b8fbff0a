#pragma once

namespace RWT::Frontend {

// Deletes all cache files and shows how far it has come. It returns when all are gone, or when the user has stopped it.
void CleanMediaCache();

}  // namespace RWT::Frontend
