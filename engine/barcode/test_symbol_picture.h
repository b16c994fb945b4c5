// For tests: a symbol on a white page, and what readers that nobody here wrote find on it.
#pragma once

#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>
#include <vector>

#include "engine/barcode/drawers.h"

namespace ox {

class SymbolPicture : public BarcodeSurface {
  public:
    SymbolPicture(std::int32_t width, std::int32_t height) : page_(width, height) {}

    void rectangle(std::int32_t unit, const BarcodeRect& rect) override {
        ++rectangles;
        for (std::int32_t y = rect.top / unit; y < rect.bottom / unit; ++y)
            for (std::int32_t x = rect.left / unit; x < rect.right / unit; ++x) blacken(x, y);
    }
    void modules(const ModuleMatrix& matrix, const BarcodeRect& rect, bool /*onWhite*/) override {
        ++pictures;
        const std::int32_t width = rect.right - rect.left;
        const std::int32_t height = rect.bottom - rect.top;
        for (std::int32_t y = 0; y < height; ++y)
            for (std::int32_t x = 0; x < width; ++x)
                if (matrix.at(x * matrix.width / width, y * matrix.height / height) != 0)
                    blacken(rect.left + x, rect.top + y);
    }

    bool isBlack(std::int32_t x, std::int32_t y) const { return page_.at(x, y) != 0; }

    // The top left part of the page, a pixel for a module, in the form of `zint --dump`.
    std::string dump(std::int32_t width, std::int32_t height) const {
        std::string text;
        for (std::int32_t y = 0; y < height; ++y) {
            for (std::int32_t x = 0; x < width; x += 4) {
                int digit = 0;
                for (std::int32_t i = 0; i < 4; ++i)
                    digit = digit * 2 + (x + i < width && isBlack(x + i, y) ? 1 : 0);
                if (x > 0 && x % 8 == 0) text += ' ';
                text += "0123456789ABCDEF"[digit];
            }
            text += '\n';
        }
        return text;
    }

    // As a PGM file.
    void save(const std::filesystem::path& file) const {
        std::string pixels;
        for (const std::uint8_t black : page_.modules) pixels += black != 0 ? '\0' : '\xFF';
        std::ofstream(file, std::ios::binary)
            << "P5 " << page_.width << ' ' << page_.height << " 255\n"
            << pixels;
    }

    // What a reader prints; "{}" in the command stands for the picture's file.
    std::string readBy(std::string command) const {
        const std::filesystem::path file = std::filesystem::temp_directory_path() /
                                           ("symbol-" + std::to_string(getpid()) + ".pgm");
        save(file);
        command.replace(command.find("{}"), 2, file.string());
        std::string output = outputOf(command);
        std::filesystem::remove(file);
        return output;
    }

    static std::string outputOf(const std::string& command) {
        const std::unique_ptr<FILE, int (*)(FILE*)> pipe(popen(command.c_str(), "r"), pclose);
        std::string output;
        std::array<char, 4096> buffer;
        while (const std::size_t read = fread(buffer.data(), 1, buffer.size(), pipe.get()))
            output.append(buffer.data(), read);
        return output;
    }

    // A line for each picture: its name, the symbology and the data. Releases of the reader differ
    // in how they write Japanese, and in whether they tell the start and stop letters of NW7.
    static std::string symbolsIn(const std::string& folder, const std::string& optionsAndFiles) {
        return outputOf("cd " + folder + " && ZXingReader " + optionsAndFiles + R"( |
            perl -CS -pe 's/<U\+(\w+)>/chr hex $1/ge; s/(Codabar ")[A-D](.*)[A-D]"/$1$2"/')");
    }

    int rectangles = 0;
    int pictures = 0;

  private:
    void blacken(std::int32_t x, std::int32_t y) {
        if (x >= 0 && y >= 0 && x < page_.width && y < page_.height) page_.at(x, y) = 1;
    }

    ModuleMatrix page_;
};

}  // namespace ox
