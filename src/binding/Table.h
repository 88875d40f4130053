#pragma once

#include "script/ClassTable.h"

// Shared by the tables in the sub-folders.
namespace Client {
using Script::ClassTable;
using Script::LibraryTable;
} // namespace Client
