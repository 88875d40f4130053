find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(ZLIB REQUIRED)

# What each folder of src/ links besides the folders below it.
set(packages_engine Threads::Threads nlohmann_json::nlohmann_json ZLIB::ZLIB lz4)
