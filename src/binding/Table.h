#pragma once

#include "script/ClassTable.h"

// For the tables in this folder's sub-folders.
namespace Client {
using Script::ClassTable;
using Script::LibraryTable;
} // namespace Client
