#pragma once

#include <string>

// Everything that scripts see, class by class, in the form of docs/authors/api.txt, but without the names of parameters.
std::string ApiList();
