#pragma once

class Object;

// Reports that the network manager's debug level lets through: errors from 0, information from 1, the rest from 2.
// The context may be null. Errors and notices that one peer's messages cause are soon only counted.
void NetworkError(const Object* context, const char* format, ...) __attribute__((format(printf, 2, 3)));
void NetworkInfo(const Object* context, const char* format, ...) __attribute__((format(printf, 2, 3)));
void NetworkLog(const Object* context, const char* format, ...) __attribute__((format(printf, 2, 3)));
bool IsNetworkLogOn(); // lets a steady frame skip the formatting of its texts

/// A log line at any level.
void NetworkNotice(const Object* context, const char* format, ...) __attribute__((format(printf, 2, 3)));
