// Patterns for Commands::Formats. The first character is the kind of format. Numbers use the separators of the client's
// language, amounts of money those that are given here. Masks such as "1####-##" say which digits a text has; "^"
// stands before a bracket that is shown, as in "1^(###^) ###-####", since "1#(4)" means four digits.
//
//     commands.Formats({{kPieces, format::kWhole}, {kPrice, format::kCurrency}, {kDay, format::kDate}})
#pragma once

#include <string>
#include <string_view>

namespace sample::format {

inline constexpr const char* kPassword = "1*";             // shows asterisks
inline constexpr const char* kWhole = "2#(10)";            // 1234
inline constexpr const char* kTwoDigits = "2#(10).##";     // 1234.50
inline constexpr const char* kDate = "1dd.MM.yyyy";        // 15.03.2024
inline constexpr const char* kShortDate = "1Short format"; // as the client's country writes it: 15/03/2024
inline constexpr const char* kLongDate = "1Long format";   // Friday 15 March 2024
inline constexpr const char* kTime = "1HH:mm";             // 09:30
inline constexpr const char* kCurrency = "5<F/>";          // 12,50 EUR
inline constexpr const char* kEuros = "5<F><CURRENCYSYMBOL>€</CURRENCYSYMBOL>"
                                      "<CURRENCYTHOUSANDSEPARATOR>.</CURRENCYTHOUSANDSEPARATOR></F>"; // 1.234,50 €
inline constexpr const char* kEnglishCurrency =
    "5<F><CURRENCYDECIMALSEPARATOR>.</CURRENCYDECIMALSEPARATOR></F>";                     // 12.50 EUR
inline constexpr const char* kWholeCurrency = "5<F><DECIMALDIGITS>0</DECIMALDIGITS></F>"; // 13 EUR

// Limits a text to this number of characters.
inline std::string Letters(int count)
{
    return "1X(" + std::to_string(count) + ")";
}

} // namespace sample::format
