// The drivers of PostScript printers for papers up to A3 with two trays.
#pragma once

#include <string>

namespace ox::test {

// Keeps one printer description in PPD form and derives four variants of it for tests. The text
// offers A4 and A3, two input trays and two-sided printing, and each function starts from its own
// copy, so the shared text never changes. Two functions replace passages that they look up by
// their exact wording, and two add option groups at the end, which works because the text closes
// with a line break. A change of wording here must therefore be matched in the lookups.
constexpr char kTwoTrays[] = R"ppd(*PPD-Adobe: "4.3"
*FormatVersion: "4.3"
*FileVersion: "1.0"
*LanguageVersion: English
*LanguageEncoding: ISOLatin1
*PCFileName: "TWOTRAYS.PPD"
*Manufacturer: "Test"
*Product: "(Two trays)"
*PSVersion: "(3010.000) 0"
*ModelName: "Two trays"
*ShortNickName: "Two trays"
*NickName: "Two trays"
*LanguageLevel: "3"
*ColorDevice: True
*DefaultColorSpace: RGB
*FileSystem: False
*OpenUI *PageSize/Media Size: PickOne
*OrderDependency: 10 AnySetup *PageSize
*DefaultPageSize: A4
*PageSize A4/A4: "<</PageSize[595 842]>>setpagedevice"
*PageSize A3/A3: "<</PageSize[842 1191]>>setpagedevice"
*CloseUI: *PageSize
*OpenUI *PageRegion/Media Size: PickOne
*OrderDependency: 10 AnySetup *PageRegion
*DefaultPageRegion: A4
*PageRegion A4/A4: "<</PageSize[595 842]>>setpagedevice"
*PageRegion A3/A3: "<</PageSize[842 1191]>>setpagedevice"
*CloseUI: *PageRegion
*DefaultImageableArea: A4
*ImageableArea A4/A4: "12 12 583 830"
*ImageableArea A3/A3: "12 12 830 1179"
*DefaultPaperDimension: A4
*PaperDimension A4/A4: "595 842"
*PaperDimension A3/A3: "842 1191"
*OpenUI *InputSlot/Tray: PickOne
*OrderDependency: 20 AnySetup *InputSlot
*DefaultInputSlot: Tray1
*InputSlot Tray1/Tray 1: "<</MediaPosition 0>>setpagedevice"
*InputSlot Tray2/Tray 2: "<</MediaPosition 1>>setpagedevice"
*CloseUI: *InputSlot
*OpenUI *Duplex/Sides: PickOne
*OrderDependency: 30 AnySetup *Duplex
*DefaultDuplex: None
*Duplex None/One: "<</Duplex false>>setpagedevice"
*Duplex DuplexNoTumble/Long edge: "<</Duplex true/Tumble false>>setpagedevice"
*Duplex DuplexTumble/Short edge: "<</Duplex true/Tumble true>>setpagedevice"
*CloseUI: *Duplex
*DefaultFont: Courier
*Font Courier: Standard "(002.004S)" Standard ROM
)ppd";

// The same without colours.
inline std::string greyPrinter() {
    std::string driver = kTwoTrays;
    // When find() has no match, replace() throws std::out_of_range, so a driver cannot silently
    // stay in colour. The length is that of the old passage, so the new one may be longer: "Space:
    // RGB" has 10 characters and "Space: Gray" has 11.
    for (const auto& [colour, grey] :
         {std::pair{"ColorDevice: True", "ColorDevice: False"}, {"Space: RGB", "Space: Gray"}})
        driver.replace(driver.find(colour), std::char_traits<char>::length(colour), grey);
    return driver;
}

// One that cannot reach half an inch at the lower edge.
inline std::string inkjetPrinter() {
    std::string driver = kTwoTrays;
    // The 13 is the length of the passage being replaced. It matches the area of A4 alone, as that
    // of A3 ends in 830 1179. So A4 gets a lower margin of 36 points, which is 36/72 of an inch,
    // and A3 keeps its 12.
    driver.replace(driver.find("12 12 583 830"), 13, "12 36 583 830");
    return driver;
}

// One that takes dots, with colours that the office keeps for who asks for them.
inline std::string thriftyPrinter() {
    // ColorDevice stays True while the default model is Gray, so colour has to be asked for.
    return std::string(kTwoTrays) +
           "*cupsFilter: \"application/vnd.cups-raster 0 -\"\n"
           "*OpenUI *ColorModel/Colours: PickOne\n"
           "*OrderDependency: 10 AnySetup *ColorModel\n"
           "*DefaultColorModel: Gray\n"
           "*ColorModel Gray/Grey: \"<</cupsColorSpace 18/cupsBitsPerColor 8>>setpagedevice\"\n"
           "*ColorModel RGB/Colours: \"<</cupsColorSpace 19/cupsBitsPerColor 8>>setpagedevice\"\n"
           "*CloseUI: *ColorModel\n";
}

// One of labels, with dots as large as theirs.
inline std::string labelPrinter() {
    std::string driver = kTwoTrays;
    driver +=
        "*OpenUI *Resolution/Resolution: PickOne\n"
        "*OrderDependency: 40 AnySetup *Resolution\n"
        "*DefaultResolution: 203dpi\n"
        "*Resolution 180dpi/180: \"<</HWResolution[180 180]>>setpagedevice\"\n"
        "*Resolution 203dpi/203: \"<</HWResolution[203 203]>>setpagedevice\"\n"
        "*Resolution 300dpi/300: \"<</HWResolution[300 300]>>setpagedevice\"\n"
        "*CloseUI: *Resolution\n";
    return driver;
}

}  // namespace ox::test
